/*
 * Plays code from outside the app, such as a hosting page's, and checks what it finds under
 * window.VESKA. One table lists the published names by owner, the other holds small functions with
 * their outcomes; the first test waits for the names, then runs the functions in turn in one page.
 * They travel as source text, so they can use nothing from this module, and whatever one leaves
 * changed is met by those after it. Two more tests book through a running tile and let the script
 * with the names fail at first.
 */
import { board, publishEvent } from './events';
import { expect, press, test } from './fixtures';

/** What hosting pages and the operator's other features find under `VESKA`, once the second script has come. */
const members = {
  '': `_appSettings ajaxBeforeSendHandler alert availableFeatures brandName BrandNameEnum build confirm demo dialog domain fullDomain
    fullImagePath getAppRoot getSettings gotoPage hasToken imagePath isAdmin isApp isBackend isOnline lightbox LightboxRegion
    lightboxSlide loginRedirect logoutUser MediaQuery member menu mobileLayout parameters ProjectIcons ProjectIconsSelectors removeTokens
    renderContentArea requestToken setTitle setUpgrade showMessage showXhrDownloadProgress showXhrUploadProgress site slug title
    tokenExpired toUpperFirst truncateTimeAndBeautify user validPlugins vent version xhrDownloadProgressHandler xhrErrorHandler
    xhrPromiseErrorHandler xhrUploadProgressHandler`,
  Helper: `aOrAn arrayWalkRecursive average base64ToBlob camelCase castId clearAutoComplete compareIds disableAutoComplete emojiRegex
    enableAutoComplete escape fGetSuffix fileToImageTag flatListToHierarchy flattenObject generateUuid getPropertyByPath hideMessage
    hideSpinner hideStatus imgToSvg isValidId nl2br padLeft parseQueryString parseUrl pluralize progressBars random refreshProgressBars
    replaceWordChars resetSearchUrl resizeFileAndReturnBlob resizeImage searchUrl showMessage showSpinner showStatus slugify
    stringContainsEmojis tableName toCurrency toSubDomain unescape upperCaseFirst validateFileSize validateFileType XIRR XssFilter`,
  Log: 'getLogger',
  Core: 'channel getChannel getDocumentSubmission logger Model questions recurringTypes start startTileApp stopTileApp tileTypes',
  Corvanta: `addClassToBody alertMessages allPromise cleanLogOut cleanLogout createPost currentColourClass currentCorporateAdmins
    currentEvents currentEventSharePostImages currentFilteredEvents currentFilteredPosts currentFilteredProperties currentFinishedEvents
    currentGuardians currentPelbrookStaff currentPolygon currentPolygonCoords currentPortfolio currentPortfolios currentPosts
    currentProperties currentProperty currentRegions currentResidents currentRoles currentSubRegion currentUniversities currentUser
    currentUserType cyclicalWelfareNotification defaultColour expandCoreMemberName fetchPropertyEvents fetchPropertyPosts
    fetchStudentEvents fetchStudentProperty getAndSetCurrentColourForCurrentProperty getAttendeesFromEvent getMember goToCorpPortal
    goToPortfolioEvents goToPropertyEvents goToSubRoute imageResize isStudentAttendingEvent joinWaitlist leaveEvent leaveWaitlist Model
    navigateTo noticeNotifications notifications resendRegistrationEmail safeLookup shoulderTap specificUniversities startEventTransaction
    submitNonce universitiesByProperty`,
};

/** Calls as somebody outside writes them. Each runs in the page and says what it came to. */
const calls: [name: string, call: (V: any) => unknown, outcome: unknown][] = [
  [
    "an icon's selector finds that icon alone",
    ({ ProjectIcons, ProjectIconsSelectors }) => {
      // The icons share one container, so a selector that matches a second icon, or none, is left
      // over in the result. An empty list is the pass.
      const all = document.createElement('div');
      all.innerHTML = Object.values(ProjectIcons).join('');
      return Object.values<string>(ProjectIconsSelectors).filter(selector => all.querySelectorAll(selector).length !== 1);
    },
    [],
  ],
  [
    'a query keeps the escapes of reserved characters',
    ({ Helper }) => Object.entries(Helper.parseQueryString('odd=50%&name=a%20b&email=a%40b.c&hash=x==&flag')),
    [
      ['odd', '50%'],
      ['name', 'a b'],
      ['email', 'a%40b.c'],
      ['hash', undefined],
      ['flag', undefined],
    ],
  ],
  [
    'the parameters of a list go with its requests',
    async ({ Corvanta: { Model } }) => {
      const list = new Model.PropertyCollection();
      // The list's own parameter asks for property 2, and the data of the second fetch names 3
      // under the same key. The second answer holds 3 alone, so what is given with the call takes
      // the place of the list's own.
      list.queryParams.CorvantaProperty_id = 2;
      const ids = (await list.fetch()).pluck('id');
      return [...ids, ...(await list.fetch({ data: { CorvantaProperty_id: 3 } })).pluck('id')];
    },
    [2, 3],
  ],
  [
    'id 0 gives the record that matches the parameters, and none where they are empty',
    async ({ Corvanta: { Model } }) => {
      // The last resident is looked for, not the first: a record that ignored its parameters and
      // took the first row would then not match by chance.
      const last = (await new Model.StudentCollection().fetch()).at(-1).get('member_id');
      // The second round has undefined as its parameter. It must not fall back to some resident,
      // so its comparison has to come out false.
      const found = [last, undefined].map(async CorvantaStudent_member_id => {
        const record = new Model.Student({ id: 0 });
        record.queryParams = { CorvantaStudent_member_id };
        return (await record.fetch()).get('member_id') === last;
      });
      return Promise.all(found);
    },
    [true, false],
  ],
  [
    'callbacks are called once each, also when the same is asked for again',
    async ({ Corvanta: { Model } }) => {
      const heard: unknown[] = [];
      const list = new Model.RegionCollection();
      await list.fetch({ success: (asked: unknown, answer: unknown[]) => heard.push(asked === list, answer.length === list.length) });
      // This read has no callback. Had the one above stayed registered, two more values would
      // stand in the list before the 404.
      await list.fetch();
      const error = (_: unknown, { status, responseJSON }: { status: number; responseJSON: { message: string; errors: object } }) =>
        heard.push(status, responseJSON.message, Object.values(responseJSON.errors)[0]);
      // A refusal reaches the callback and also rejects the promise; the empty catch keeps the
      // rejection from ending the whole call. The 404 comes without errors by field, hence the
      // undefined after its message.
      await new Model.Region({ id: 987_654_321 }).fetch({ error }).catch(() => {});
      await new Model.Link().save(null, { error }).catch(() => {});
      return heard;
    },
    [
      true,
      true,
      404,
      'This region is not there. It may have been deleted.',
      undefined,
      422,
      'Please check your form',
      ['Link name is required'],
    ],
  ],
  [
    'null says nothing, and a save takes one value by its key, or its callbacks alone',
    async ({ Corvanta: { Model } }) => {
      const heard: unknown[] = [];
      const success = (saved: { get(key: string): string }) => heard.push(saved.get('name'));
      // Null stands here for the attributes and for the options of a fetch, and further down for
      // the options of a save and the records of a list. None of these may throw.
      const property = await new Model.Property(null).set('id', 2).fetch(null);
      const name = property.get('name');
      // This really renames the property on the server, and the next line puts the old name back
      // for the calls that follow.
      await property.save('name', 'Lantern Court', { success });
      await property.save('name', name, null);
      // Callbacks alone save the record as it is. The save before it had none, so the second value
      // heard comes from here and is the old name, not 'Lantern Court'.
      await property.save({ success });
      return [heard[0], heard[1] === name, new Model.PropertyCollection(null, { preventDestroy: true }).length];
    },
    ['Lantern Court', true, 0],
  ],
  [
    'whoever was overtaken hears how the newer request ended',
    async ({ Corvanta: { Model } }) => {
      const heard: unknown[] = [];
      const region = new Model.Region({ id: 1 });
      // Both requests belong to one record whose id is changed in between, and neither is awaited
      // before the next starts. That is what makes the second overtake the first.
      const ask = (id: number) =>
        region
          .set('id', id)
          .fetch({ success: (_: unknown, answer: { id: number }) => heard.push(answer.id), error: () => heard.push('gone') })
          .catch(() => {});
      // The id that exists is asked for first and the unknown one last, so both callers hear
      // 'gone'. In the opposite order on the next line both hear 1.
      await Promise.all([ask(1), ask(987_654_321)]);
      await Promise.all([ask(987_654_321), ask(1)]);
      return heard;
    },
    ['gone', 'gone', 1, 1],
  ],
  [
    'what has parameters is saved and deleted with them, and a whole list calls back too',
    async ({ Corvanta: { Model } }) => {
      const link = new Model.Link({ link_name: 'Parking', link_url: 'https://example.com', property_id: 2 });
      // The expand goes with the save, so the answer brings the property as a record under
      // _property_id, whose id is read below. Without it there would be no related record to read.
      link.queryParams = { CorvantaLink_property_id: 2, expand: 'property' };
      await link.save();
      await link.save('link_name', 'Bicycles');
      const heard: unknown[] = [link.get('_property_id').id, link.get('link_name')];
      const links = new Model.LinkCollection([link]);
      links.queryParams.expand = 'property';
      await links.save({ success: (asked: unknown) => heard.push(asked === links) });
      // Deleting takes the link off the server, so later calls do not meet it, and out of the list
      // as well: its length is 0 at the end.
      await link.destroy({ success: (asked: unknown) => heard.push(asked === link) });
      return [...heard, links.length];
    },
    [2, 'Bicycles', true, true, 0],
  ],
  [
    'a fetched record holds its related ones',
    async ({ Corvanta: { Model, currentUser, safeLookup } }) => {
      const list = new Model.PropertyCollection();
      // Names are joined by "|". The portfolio comes as one record under _portfolio_id, the links
      // as a list under _links, which is why one is asked for a name and the other for its models.
      list.queryParams = { expand: 'portfolio|links' };
      const property = (await list.fetch()).at(0);
      // The path mixes two kinds of step: a plain name to go into, and an object that names a
      // method with its argument. Here it ends in get('email') on the user's member.
      const email = safeLookup(currentUser, ['_member_id', { get: 'email' }]);
      return [typeof property.get('_portfolio_id').get('name'), !!property.get('_links').models, email];
    },
    ['string', true, 'corporate@example.com'],
  ],
  [
    'records, lists and their classes know their names and addresses',
    ({ Corvanta: { Model } }) =>
      [new Model.Event(), new Model.EventCollection(), Model.Event, Model.EventCollection, Model.EventCollection.model].map(one =>
        [one.entityName, one.featureName, one.displayName, one.storeName, one.frontendUrlRoot].join(),
      ),
    Array(5).fill('Event,Corvanta,Event,VESKA.Corvanta.Model.Event,/feature/corvanta/corvantaevent/api'),
  ],
  [
    'a class made from a published one may be given a name of its own, and a list what its records are called by',
    ({ Corvanta: { Model } }) => {
      class Party extends Model.Event {}
      // The name has to land on Party alone. Model.Event is read afterwards and must still say
      // 'Event', though Party inherits from it.
      (Party as any).displayName = 'Party';
      return [
        (Party as any).displayName,
        Model.Event.displayName,
        new Model.EventCollection([], { displayAttribute: 'id' }).displayAttribute,
      ];
    },
    ['Party', 'Event', 'id'],
  ],
  [
    'a cleared record starts again from its defaults',
    ({ Corvanta: { Model } }) => {
      // The record starts with a value of its own, so that clear has something to remove. It can
      // then be filled from its own defaults, and with the three values set after them it passes
      // its checks.
      const role = new Model.Role({ can_view_events: 1 });
      return role
        .clear()
        .set(role.defaults)
        .set({ name: 'Host', property_id: 1, has_roles: [1] })
        .isValid();
    },
    true,
  ],
  [
    'a list takes a record at its end, says what joins and leaves it, and is let go of without a request unless it is shared',
    ({ Corvanta: { Model } }) =>
      [false, true].map(preventDestroy => {
        const list = new Model.StudentCollection([{ id: 1 }], { preventDestroy });
        const heard: unknown[] = [];
        list.on('add remove', ({ id }: { id: number }) => heard.push(id));
        // The argument is worked out first: appending fires the event, which notes 2, and then the
        // id of the last record is noted, 2 again. The removal below adds 1.
        heard.push(list.append(new Model.Student({ id: 2 })).last().id);
        // One record is left when the list is let go of. Unshared, it ends empty, yet no removal
        // of record 2 is heard; with preventDestroy the record stays and the length is 1.
        list.remove(list.at(0)).destroy();
        return [...heard, list.length];
      }),
    [
      [2, 2, 1, 0],
      [2, 2, 1, 1],
    ],
  ],
  [
    'a shared record is heard by others when one has let go of it',
    ({ Corvanta: { Model } }) =>
      [false, true].map(preventDestroy => {
        const region = new Model.Region({ id: 1 }, { preventDestroy });
        let heard = 0;
        // The listener is dropped by destruct, so the change of name on the next line goes unheard
        // and the count stays 0. With preventDestroy the record keeps its listeners, and the count
        // is 1.
        region.on('change', () => heard++).destruct();
        region.set('name', 'North');
        return heard;
      }),
    [0, 1],
  ],
  [
    'what is read can be cut off, also for all at once that allow it',
    async ({ Corvanta: { Model }, vent }) => {
      // Three ways to cut off a read: on the record or list itself, for all at once, and for those
      // of one store name.
      const ends = [
        (asked: any) => asked.abortXhr(),
        () => vent.trigger('trigger:xhr:abort:all'),
        ({ storeName }: any) => vent.trigger(`trigger:xhr:abort:${storeName}`),
      ];
      const heard: unknown[] = [];
      // Two settings, three ways and two kinds of object make 12 reads. With aborting allowed, 6
      // are cut off. Without it the direct call still cuts off 2, while the events leave the other
      // 4 to finish: 8 and 4.
      for (const allowAbortXhr of [true, false])
        for (const end of ends)
          for (const asked of [new Model.RegionCollection([], { allowAbortXhr }), new Model.Region({ id: 1 }, { allowAbortXhr })]) {
            // Not awaited yet, since the read has to be under way when it is cut off. Both
            // outcomes are turned into words, so a rejection does not end the loop.
            const reading = asked.fetch().then(
              () => 'read',
              () => 'cut off',
            );
            end(asked);
            heard.push(await reading);
          }
      return heard;
    },
    [...Array(8).fill('cut off'), ...Array(4).fill('read')],
  ],
  [
    'a list stores a copy as a new record, and gives a value of each',
    async ({ Corvanta: { Model } }) => {
      const link = new Model.Link({ id: 1, link_name: 'Parking', link_url: 'https://example.com', property_id: 2 });
      const links = new Model.LinkCollection([link]);
      // These parameters are set before the clone is made, and the copy's query is still expected
      // to be empty: a clone takes the values, not the parameters.
      link.queryParams.expand = 'property';
      // Without an id the copy counts as new, so create stores a second link and does not write
      // over the first.
      const copy = link.clone().unset('id').set('link_name', 'Bicycles');
      // With wait the copy joins the list once the server has answered. The callbacks become the
      // ends of a promise, so a refusal fails the call and does not leave it hanging.
      await new Promise((success, error) => links.create(copy, { wait: true, success, error }));
      const heard: unknown[] = [copy.parseQueryParams()];
      // The copy has its id by now, so neither of the two records is new, also when seen through a
      // clone of the list.
      links.clone().each((record: { isNew(): boolean }) => heard.push(record.isNew()));
      // The comparison is by identity: the list must hold the very object that was given to
      // create, not another one with the same values.
      heard.push(...links.pluck('link_name'), links.findWhere({ link_name: 'Bicycles' }) === copy);
      // The copy is the one record that was stored here. The first link was made with an id in the
      // page and was not saved, so it needs no removal.
      await copy.destroy();
      return heard;
    },
    ['', false, false, 'Parking', 'Bicycles', true],
  ],
  [
    'a paged list starts again in the order that it is given',
    async ({ Corvanta: { Model } }) => {
      // With one record to a page, the last of a page is also its first, and its id shows which
      // end of the order the list starts from.
      const list = new Model.PropertyPageableCollection([], { pageSize: 1 });
      const { displayAttribute, primaryKey } = list;
      // An order of -1 puts the lowest id first and 1 the highest, which may be the opposite of
      // what the signs suggest.
      const firstIn = async (order: number) => (await list.setSorting(primaryKey, order).getFirstPage({ reset: true })).last().id;
      const lowest = await firstIn(-1);
      // This leaves page 1 on purpose, so that the new order has to lead back to it: currentPage
      // must be 1 afterwards.
      await list.getNextPage();
      const highest = await firstIn(1);
      return [displayAttribute, lowest < highest, list.state.currentPage, list.parseQueryParams({ a: 1, b: [2, 3] })];
    },
    ['name', true, 1, '?a=1&b=2|3'],
  ],
  [
    'one occurrence is heard once, and not at all after "off"',
    ({ vent }) => {
      const heard: string[] = [];
      const hear = (word: string) => {
        heard.push(word);
        // The same event is fired from inside its own listener, so the listener has to be gone
        // before it is called, not after. The limit of 3 ends the recursion should that fail.
        if (heard.length < 3) vent.trigger('outside:a', 'again');
      };
      // One listener for two events is good for one call of each: 'a' and 'b' are heard, while
      // 'again' and 'late' are not.
      vent.once('outside:a outside:b', hear).trigger('outside:a', 'a').trigger('outside:a', 'late').trigger('outside:b', 'b');
      // Here the listener is taken off before it was ever called, by the function that was given
      // to once, so 'gone' must not be heard.
      vent.once('outside:a', hear).off('outside:a', hear).trigger('outside:a', 'gone');
      return heard;
    },
    ['a', 'b'],
  ],
  [
    'several values of a field are joined by "|", also those of the name',
    async ({ Corvanta: { Model } }) => {
      // The gap in the pattern passes over the second property. At least three have to be there,
      // and their names must differ for the count to be 2.
      const [first, , third] = (await new Model.PropertyCollection().fetch()).pluck('name');
      const found = await new Model.PropertyCollection().fetch({ data: { CorvantaProperty_name: `${first}|${third}` } });
      return found.length;
    },
    2,
  ],
  [
    'a bar shows how far work has come that is named, until the name goes',
    async ({ Helper: { progressBars, refreshProgressBars } }) => {
      progressBars.mine = 50;
      refreshProgressBars();
      // The bar is drawn some time after the refresh, so it is looked for frame by frame.
      while (!document.querySelector('progress')) await new Promise(requestAnimationFrame);
      const { value } = document.querySelector('progress')!;
      delete progressBars.mine;
      refreshProgressBars();
      // There is no waiting on this side: once the name is deleted and the bars are refreshed, the
      // bar has to be gone at once.
      return [value, !!document.querySelector('progress')];
    },
    [50, false],
  ],
  [
    'settings that had no value can be set, and the query of the page is read afresh',
    V => {
      V.showXhrDownloadProgress = 10;
      const heard = [V.config.showXhrDownloadProgress, V.parameters.day];
      // The setting goes back to having no value, so that later requests in this page do not show
      // their progress.
      V.showXhrDownloadProgress = undefined;
      const address = location.href;
      // Replacing the address neither loads the page nor fires an event. The new day can be seen
      // only if the parameters are read from the address at the moment of asking.
      history.replaceState(history.state, '', '?day=5');
      heard.push(V.parameters.day);
      history.replaceState(history.state, '', address);
      return heard;
    },
    [10, undefined, '5'],
  ],
  [
    'whoever is signed in stands under the name of their role, and only a resident has events and a home of their own',
    async ({ Corvanta }) => [
      Corvanta.CorporateManager === Corvanta.currentUser,
      Corvanta.Student,
      await Corvanta.fetchStudentEvents(),
      await Corvanta.fetchStudentProperty(),
    ],
    [true, undefined, null, null],
  ],
  [
    'another property can be put in scope',
    ({ Corvanta }) => {
      // The second property is taken. It stays in scope for the calls after this one.
      const property = (Corvanta.currentProperty = Corvanta.currentProperties.at(1));
      return Corvanta.currentProperty === property;
    },
    true,
  ],
  [
    'events and posts know who is looking at them',
    ({ Corvanta: { Model } }) => {
      // The date arrives day first, as 5 March 2090, and fromServer marks it as such. After
      // convertDates the attribute is year first, 2090-03-05, with the time unchanged.
      const event = new Model.Event().set({ id: 5, start: '05-03-2090 19:30:00' }, { fromServer: true });
      event.convertDates();
      return [event.canBeEdited(), event.toFullCalendar().editable, new Model.Post().canBeEdited(), event.attributes.start];
    },
    [true, true, true, '2090-03-05 19:30:00'],
  ],
  [
    'a booking tells the tile that it is called on how it went, and an invitation goes to a member by their id',
    async ({
      tileApplications,
      Corvanta: { Model, currentProperties, isStudentAttendingEvent, joinWaitlist, resendRegistrationEmail },
    }) => {
      const heard: unknown[] = [];
      // Whichever tile comes first will do: what counts is that the outcome reaches the events of
      // the tile that the function was called on.
      const tile: any = Object.values(tileApplications)[0];
      tile.vent.once('trigger:payment:error', ({ message }: Error) => heard.push(message));
      const event = (await new Model.EventCollection().fetch()).at(0);
      // The corporate account cannot book. The failure is told through the tile and does not
      // reject, which is why there is no catch here, unlike at the invitation below.
      await joinWaitlist.call(tile, event);
      const CorvantaStudent_property_id = currentProperties.findWhere({ sync_with_starrez: 0 }).id;
      const resident = (await new Model.StudentCollection().fetch({ data: { CorvantaStudent_property_id } })).at(0);
      // The member's id is passed, not the resident's. The refusal speaks of active members, which
      // shows that the id has led to a member.
      await resendRegistrationEmail(resident.get('member_id')).catch((refusal: Error) => heard.push(refusal.message));
      return [...heard, await isStudentAttendingEvent(resident, event)];
    },
    ['This is for residents only.', 'Cannot send activation email to active members', false],
  ],
  [
    'an event is posted by the save that says so, and not again by the next one',
    async ({ Corvanta: { Model } }) => {
      const event = (await new Model.EventCollection().fetch()).at(0);
      // Both parameters go with the save, but the query read afterwards has expand alone. Had
      // is_posting stayed, the next save would post the event again.
      event.queryParams = { expand: 'portfolios', is_posting: true };
      return (await event.save()).parseQueryParams();
    },
    '?expand=portfolios',
  ],
  [
    'lists order themselves',
    ({ Corvanta: { Model } }) => {
      // The two dates run against each other: record 1 is created in 2092 and modified in 2091,
      // record 2 the other way round. So 2 comes first by modified as the newest and by created as
      // the oldest.
      const rows = [1, 2].map(id => ({ id, created: `209${-id + 3}-01-01 00:00:00`, modified: `209${id}-01-01 00:00:00` }));
      const lists = [new Model.PostCollection(rows).sortByModified(), new Model.EventSharePostImageCollection(rows).sortByCreated()];
      return lists.map(list => list.at(0).id);
    },
    [2, 2],
  ],
  [
    'every area that a selector names is rendered, and each tile of it once',
    async ({ renderContentArea, destroyContentArea, tileApplications }) => {
      const area = (inner: string) => `<div class="outside">${inner}</div>`;
      const tile = (id: number) => `<div class="veska-tile" data-tile-type="core_html_tile" data-page-tile-id="${id}"></div>`;
      const place = document.body.appendChild(document.createElement('div'));
      // The selector names three areas, and 9002 lies in two of them, one inside the other. It may
      // start once only, so 3 tiles run and not 4.
      place.innerHTML = area(tile(9001) + area(tile(9002))) + area(tile(9003));
      const running = () => Object.keys(tileApplications).filter(name => name.includes('_900')).length;
      await renderContentArea('.outside');
      const count = running();
      // The areas are destroyed while they are still in the document; the tiles must then be off
      // the list of running ones, so the second count is 0.
      destroyContentArea(place.querySelectorAll('.outside'));
      place.remove();
      return [count, running()];
    },
    [3, 0],
  ],
  [
    'a message may name a container, a submission comes by callback, and searches know their told filters',
    async ({ Core, Helper }) => {
      // The container is named by a selector. No button may show up in the usual place for
      // messages, which is what the next line counts.
      Helper.showMessage('success', 'Hello', 0, '.own-messages');
      const buttons = document.querySelectorAll('.veska-message button.action').length;
      Helper.hideMessage();
      const submission = await new Promise<any>(done => Core.getDocumentSubmission(done, 1, false, true));
      // Each filter is asked for the names of its fields. The login tile has the first in the
      // expected list, the slide builder the four after it.
      const filters = [new Core.Model.LoginTileFilter(), new Core.Model.SlideBuilderTileFilter()].map(({ entity }) =>
        Object.keys(entity.fields),
      );
      return [buttons, submission.entityName, ...filters.flat()];
    },
    [
      0,
      'Submission',
      'CoreLoginTile_redirect',
      'CoreSlideBuilderTile_foreign_type',
      'CoreSlideBuilderTile_foreign_id',
      'CoreSlideBuilderTile_skip_logic',
      'CoreSlideBuilderTile_show_logic',
    ],
  ],
  [
    "a question's record stores, shows and tests its answer",
    ({ Core: { Model } }) => {
      const question = new Model.TextFieldQuestionTile();
      const untouched = question.setData();
      const stored = new Model.SubmissionData({ data: { text: 'Yes' } });
      // The two names read the other way round than one may expect: getData takes a stored answer
      // into the question, and setData gives back what is to be stored. An untouched question
      // gives an empty object.
      question.getData(stored);
      const data = question.setData();
      return [untouched, data, question.setScore(), question.getDisplayData(stored), question.checkContains(data, 'Yes')];
    },
    [{}, { text: 'Yes' }, 0, 'Yes', true],
  ],
  [
    'a question with options holds the id of the chosen one, and stores that option, also one that is gone',
    ({ Core: { Model } }) => {
      const question = new Model.RadioButtonQuestionTile();
      question.setCollection(new Model.QuestionOptionCollection([7, 8].map(id => ({ id, option: `Room ${id}`, score: id }))));
      // Option 7 is in the collection and 9 is not. For 9 the option has to come from the stored
      // answer itself, or an old submission would lose it.
      const heard = [7, 9].flatMap(id => {
        question.getData(new Model.SubmissionData({ data: { id, option: `Room ${id}` } }));
        return [question.get('data'), question.setData().option];
      });
      // The id is given as text, as a form control would, and still finds option 8 with its score
      // of 8. A clone has to know the same choice.
      question.set('data', '8');
      heard.push(question.setData().option, question.setScore(), question.clone().setData().option);
      question.set('_data', new Model.QuestionOption({ id: 7, option: 'Room 7' }));
      heard.push(question.setData().option);
      // There is no option 10, so this sets undefined: the choice is cleared and null is stored,
      // not the option chosen before.
      question.set('_data', question.get('_question_options').get(10));
      return [...heard, question.setData()];
    },
    [7, 'Room 7', 9, 'Room 9', 'Room 8', 8, 'Room 8', 'Room 7', null],
  ],
  [
    'a question about records holds the id of the chosen one, and that record',
    ({ Core, Corvanta }) => {
      const question = new Core.Model.EntitySelectorQuestionTile({ feature: 'Corvanta', entity: 'property' });
      // The stored answer is enough to build the record with its name.
      question.getData(new Core.Model.SubmissionData({ data: { id: 7, name: 'Wattle House' } }));
      const heard = [question.get('data'), question.get('_data').get('name')];
      question.set({ data: 8, _data: new Corvanta.Model.Property({ id: 8, name: 'Lantern Court' }) });
      heard.push(question.setData().name);
      // The record is changed but the id is left at 8. The newer record wins, so 'Fern Hall' is
      // stored and not 'Lantern Court'.
      question.set('_data', new Corvanta.Model.Property({ id: 9, name: 'Fern Hall' }));
      return [...heard, question.setData().name];
    },
    [7, 'Wattle House', 'Lantern Court', 'Fern Hall'],
  ],
  [
    'several records are those that the question holds, or of them those that its ids name',
    ({ Core: { Model } }) => {
      const question = new Model.EntityChipsSelectorQuestionTile({ feature: 'Corvanta', entity: 'property' });
      question.getData(new Model.SubmissionData({ data: [7, 8, 9].map(id => ({ id })) }));
      const answer = () => question.setData().map(({ id }: { id: number }) => id);
      // Naming 7 and 9 narrows the answer to those two, while 8 stays among the records that the
      // question holds.
      question.set('data', [7, 9]);
      const named = answer();
      // Record 6 is added to the held ones and not to the ids. With 7, 8 and 9 named again, the
      // answer is 7, 8, 9 and also 6.
      question.get('_data').add({ id: 6 });
      question.set('data', [7, 8, 9]);
      return [named, answer()];
    },
    [
      [7, 9],
      [7, 8, 9, 6],
    ],
  ],
  [
    'a question for files holds them as records',
    ({ Core: { Model } }) => {
      const question = new Model.FileUploadQuestionTile({ multiple: 1 });
      question.getData(new Model.SubmissionData({ data: [{ id: 7, name: 'lease.pdf', file: 'lease.pdf', data: false }] }));
      const files = question.get('_data');
      // The added file's content is escaped when it is stored, its own percent sign included: %20
      // turns into %2520. The file from the stored answer has false as its data, and that stays as
      // it is.
      files.add({ name: 'key.txt', data: 'data:,A%204' });
      return question.setData().map(({ name, data }: { name: string; data: unknown }) => [name, data]);
    },
    [
      ['lease.pdf', false],
      ['key.txt', 'data%3A%2CA%25204'],
    ],
  ],
  [
    'a question for one file takes records as its answer, keeps all that it was given, and lets go of none without an answer',
    ({ Core: { Model } }) => {
      const question = new Model.FileUploadQuestionTile();
      const files = ['lease.pdf', 'key.txt'].map(file => new Model.File({ file, data: 'data:,A' }));
      // Three answers in a row on one question: two files, none, and one record. None leaves the
      // two in place, and a single record replaces them.
      const heard = [new Model.FileCollection(files), undefined, files[1]].map(data => {
        question.getData(new Model.SubmissionData({ data }));
        // One file is given back as a record and several as a list, so the result is wrapped and
        // flattened to read both alike. The last line then reads data from the single record.
        return [question.setData()].flat().map(({ file }) => file);
      });
      return [...heard, question.setData().data];
    },
    [['lease.pdf', 'key.txt'], ['lease.pdf', 'key.txt'], ['key.txt'], 'data%3A%2CA'],
  ],
  [
    'a dialog has its parts by name, and the size that it is given',
    async ({ dialog }) => {
      // The width may carry "!important" as in a style sheet; the custom property that is read
      // next must hold 300px alone.
      const { el, elContent, elButtons, promise } = dialog({ message: 'Sure?', buttons: ['No', 'Yes'], width: '300px !important' });
      const width = el.style.getPropertyValue('--width').trim();
      // Buttons count from 1, so index 2 is Yes, and the promise gives that number.
      elButtons.querySelector('[data-index="2"]').click();
      return [width, elContent.contains(elButtons), await promise];
    },
    ['300px', true, 2],
  ],
  [
    'leaving a dialog is no fault, also where code waits only for an answer',
    async ({ dialog }) => {
      const { el, promise } = dialog({ message: 'Sure?', showClose: true });
      // This waits for an answer without a handler for a rejection. Leaving the dialog then ends
      // in one page error, the single one that the test at the end allows for, but no dialog may
      // open to report it.
      void promise.then(() => {});
      el.querySelector('.veska-dialog-content-close').click();
      // A dialog about the error would open a moment later, so a short pause gives it the time to
      // appear before the look.
      await new Promise(resolve => setTimeout(resolve, 50));
      return document.querySelector('dialog[open]')?.textContent;
    },
    undefined,
  ],
  [
    "a dialog's width in percent is that of the window, and a number is pixels",
    ({ dialog }) =>
      ['43% !important', window.innerWidth / 4, `${window.innerWidth / 4}`].map(width => {
        const opened = dialog({ message: 'Sure?', width });
        // A quarter of the window is given once as a number and once as text without a unit. Both
        // must come out as 25 percent, like the 43 that is given in percent.
        const share = opened.elContent.offsetWidth / window.innerWidth;
        opened.close();
        return Math.round(share * 100);
      }),
    [43, 25, 25],
  ],
  [
    'a request from outside goes out in the name of the session, shows its transfer, and tells how it failed',
    async V => {
      const headers: { [name: string]: string } = {};
      // The handler is given an object with the one method it needs, which collects the headers
      // instead of sending a request.
      V.ajaxBeforeSendHandler({ setRequestHeader: (name: string, value: string) => (headers[name] = value) }, {});
      V.config.showXhrUploadProgress = 1000;
      const { upload } = new XMLHttpRequest();
      // The request is not sent. Its progress events are fired by hand, so the values of the bar
      // are known beforehand.
      upload.onprogress = V.xhrUploadProgressHandler;
      const transfer = (loaded: number) =>
        upload.dispatchEvent(new ProgressEvent('progress', { lengthComputable: true, loaded, total: 2000 }));
      const bars: unknown[] = [];
      // A transfer can end in two ways: its last bytes are loaded, or the request ends without
      // that. The bar must go in both.
      for (const end of [() => transfer(2000), () => upload.dispatchEvent(new Event('loadend'))]) {
        // 1500 of 2000 bytes make the 75 that is read from the bar.
        transfer(1500);
        while (!document.querySelector('progress')) await new Promise(requestAnimationFrame);
        const bar = document.querySelector('progress')!;
        bars.push(bar.value);
        end();
        bars.push(bar.isConnected);
      }
      V.config.showXhrUploadProgress = undefined;
      // The errors by field are shown with the name of the field, so 'day' and its text have to
      // stand together in the message.
      V.xhrErrorHandler({}, { status: 422, responseJSON: { message: 'Not now', errors: { day: ['Too late.'] } } });
      const told = document.querySelector('.veska-message')!.textContent!.includes('day: Too late.');
      V.Helper.hideMessage();
      return [headers['X-Member'] === String(V.member.id), ...bars, told];
    },
    [true, 75, false, 75, false, true],
  ],
  [
    'a feature that runs does not start again',
    ({ Core, Corvanta, vent }) => {
      let more = 0;
      const { on } = vent;
      // A second start would subscribe again, so the subscriptions made during the two calls are
      // counted and still passed on to the real function. The promises are not awaited; what is
      // counted is what happens at once.
      vent.on = (...given: unknown[]) => (more++, on.apply(vent, given));
      for (const feature of [Core, Corvanta]) void feature.start();
      delete vent.on;
      return more;
    },
    0,
  ],
];

test('code from outside finds each published name, and it does what it says', async ({ portal, app, page, pageErrors }) => {
  for (const open of [portal, app]) {
    await open('corporate@example.com');
    for (const [owner, names] of Object.entries(members)) {
      // An empty owner means VESKA itself. An owner that has not come yet counts as an empty
      // object, so the wait goes on and does not end in an error.
      const isThere = ([path, name]: string[]) => name! in ((path ? (window.VESKA as any)[path!] : window.VESKA) ?? {});
      // The lists run over several lines, so names are split at any run of white space.
      for (const name of names.split(/\s+/))
        await page.waitForFunction(isThere, [owner, name]).catch(() => expect(`${owner}.${name}`).toBe('published'));
    }
  }
  await portal('corporate@example.com', '/residents');
  await page.waitForFunction(() => 'Helper' in window.VESKA && 'createPost' in (window.VESKA as any).Corvanta);
  // Waits for the page's own first requests, since the calls read the current user and properties
  // directly.
  await page.evaluate(() => (window.VESKA as any).Corvanta.allPromise);
  for (const [name, call, outcome] of calls) {
    // The function is put into the string as source and called in the page, which lets it return a
    // promise as well.
    const found = await page.evaluate(`(${call})(window.VESKA)`);
    // Soft, so that one wrong outcome is reported by its name and the remaining calls still run.
    expect.soft(found, name).toEqual(outcome);
  }
  // Taking the errors out of the list leaves it empty for whoever looks at it after the test.
  expect(pageErrors.splice(0), 'only the dialog that was left').toHaveLength(1);
});

test('code from outside books in a running tile, which then shows who goes', async ({ app, site }) => {
  const { id, start } = await publishEvent(site);
  const page = await app('resident@example.com');
  await page.waitForFunction(() => 'startEventTransaction' in (window.VESKA as any).Corvanta);
  // Not awaited here: the booking stops at the waiver until the button is pressed below, so
  // waiting now would not end.
  const booked = page.evaluate(
    async ([slug, id]) => {
      const { vent, Corvanta } = window.VESKA as any;
      const tile: any = await new Promise(found => {
        // The listener is set before the menu is told to go there, or the start of the tile could
        // be missed.
        vent.once(`trigger:${slug}:start`, (_model: unknown, _options: unknown, tile: unknown) => found(tile));
        vent.trigger('trigger:menu:gotoRoute', slug);
      });
      const heard: unknown[] = [];
      // True is kept as it is and anything else by its type, so the two events leave 'object' and
      // true.
      tile.vent.on('trigger:paymentReceived trigger:toggleAttending', (told: unknown) => heard.push(told === true || typeof told));
      const event = await new Corvanta.Model.Event({ id }).fetch();
      await Corvanta.startEventTransaction.call(tile, event);
      return [...heard, event.attributes.start];
    },
    [board, id] as const,
  );
  await press(page, 'Agree To Waiver');
  expect(await booked).toEqual(['object', true, start]);
  await expect(page).toHaveURL(new RegExp(`#${board}/event/${id}/attendees$`));
  await expect(page.getByRole('main')).toContainText('Mia');
  const known = await page.evaluate(async id => {
    const { slug, Corvanta } = window.VESKA as any;
    // The list of events is asked for the booked one by its id, so it must be among the resident's
    // own by now.
    const [events, home] = [await Corvanta.fetchStudentEvents(), await Corvanta.fetchStudentProperty()];
    return [slug, events.get(id).id, home.get('name'), Corvanta.Student === Corvanta.currentUser];
  }, id);
  expect(known).toEqual([board, id, 'Wattle House', true]);
});

test('code from outside finds its names also where the line was gone when they were to come', async ({ portal, page }) => {
  const published = /assets\/published/;
  await page.route(published, route => route.abort());
  // The failure is listened for before the page opens, since the request may fail while it is
  // still loading.
  const missed = page.waitForEvent('requestfailed', request => published.test(request.url()));
  await portal('corporate@example.com');
  const script = (await missed).url();
  // From here on the script can be loaded again.
  await page.unroute(published);
  // Chromium up to 150 remembers that a script did not arrive. There the names come with the next page.
  if (!(await page.evaluate(script => import(script).catch(() => undefined), script))) await page.reload();
  // Each poll fires "online" as a returning network would. The dispatch gives true unless a
  // listener cancels it, so the result is whether Helper has come.
  const isThere = () => page.evaluate(() => window.dispatchEvent(new Event('online')) && 'Helper' in window.VESKA);
  await expect.poll(isThere).toBe(true);
});
