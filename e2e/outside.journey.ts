import { expect, test } from './fixtures';

/** What hosting pages and the operator's other features find under `VESKA`, once the second script has come. */
const members = {
  '': `alert availableFeatures brandName BrandNameEnum build confirm dialog domain fullDomain gotoPage isAdmin isApp isBackend isOnline
    lightbox lightboxSlide LightboxRegion logoutUser member menu renderContentArea setTitle showMessage site title toUpperFirst
    truncateTimeAndBeautify user validPlugins vent version`,
  Helper: `aOrAn arrayWalkRecursive average base64ToBlob camelCase castId clearAutoComplete compareIds disableAutoComplete emojiRegex
    enableAutoComplete escape fGetSuffix fileToImageTag flatListToHierarchy flattenObject generateUuid getPropertyByPath hideMessage
    hideSpinner hideStatus imgToSvg isValidId nl2br padLeft parseQueryString parseUrl pluralize random replaceWordChars resetSearchUrl
    resizeFileAndReturnBlob resizeImage searchUrl showMessage showSpinner showStatus slugify stringContainsEmojis tableName toCurrency
    toSubDomain unescape upperCaseFirst validateFileSize validateFileType XIRR XssFilter`,
  Log: 'getLogger',
  Core: 'channel getChannel getDocumentSubmission logger Model questions start startTileApp stopTileApp tileTypes',
  Corvanta: `addClassToBody alertMessages allPromise cleanLogOut cleanLogout createPost currentColourClass currentEvents
    currentEventSharePostImages currentFilteredEvents currentFilteredPosts currentFilteredProperties currentFinishedEvents currentGuardians
    currentPelbrookStaff currentPolygon currentPolygonCoords currentPortfolio currentPortfolios currentPosts currentProperties
    currentProperty currentRegions currentRoles currentSubRegion currentUniversities currentUser currentUserType defaultColour
    expandCoreMemberName fetchPropertyEvents fetchPropertyPosts getAndSetCurrentColourForCurrentProperty getAttendeesFromEvent getMember
    goToCorpPortal goToPortfolioEvents goToPropertyEvents goToSubRoute imageResize isStudentAttendingEvent joinWaitlist leaveEvent
    leaveWaitlist Model navigateTo noticeNotifications notifications resendRegistrationEmail safeLookup specificUniversities
    startEventTransaction submitNonce universitiesByProperty`,
};

/** Calls as somebody outside writes them. Each runs in the page and says what it came to. */
const calls: [name: string, call: (V: any) => unknown, outcome: unknown][] = [
  [
    'the parameters of a list go with its requests',
    async ({ Corvanta: { Model } }) => {
      const list = new Model.PropertyCollection();
      list.queryParams.CorvantaProperty_id = 2;
      return (await list.fetch()).models.map(({ id }: { id: number }) => id);
    },
    [2],
  ],
  [
    'id 0 gives the record that matches the parameters, and none where they are empty',
    async ({ Corvanta: { Model } }) => {
      const last = (await new Model.StudentCollection().fetch()).at(-1).get('member_id');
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
      await list.fetch();
      const gone = new Model.Region({ id: 987_654_321 });
      await gone.fetch({ error: (_: unknown, { status }: { status: number }) => heard.push(status) }).catch(() => {});
      await new Model.Link().save({}, { error: (_: unknown, { status }: { status: number }) => heard.push(status) }).catch(() => {});
      return heard;
    },
    [true, true, 404, 422],
  ],
  [
    'a fetched record holds its related ones',
    async ({ Corvanta: { Model, currentUser, safeLookup } }) => {
      const list = new Model.PropertyCollection();
      list.queryParams = { expand: 'portfolio|links' };
      const property = (await list.fetch()).at(0);
      const email = safeLookup(currentUser, ['_member_id', { get: 'email' }]);
      return [typeof property.get('_portfolio_id').get('name'), !!property.get('_links').models, email];
    },
    ['string', true, 'corporate@example.com'],
  ],
  [
    'records and lists know their names',
    ({ Corvanta: { Model } }) =>
      [new Model.Event(), new Model.EventCollection()].map(one => [one.entityName, one.featureName, one.displayName, one.storeName].join()),
    ['Event,Corvanta,Event,VESKA.Corvanta.Model.Event', 'Event,Corvanta,Event,VESKA.Corvanta.Model.Event'],
  ],
  [
    'a list takes a record at its end, and is let go of without a request',
    ({ Corvanta: { Model } }) => {
      const list = new Model.StudentCollection([{ id: 1 }]).append(new Model.Student({ id: 2 }));
      const last = list.at(-1).id;
      list.destroy();
      return [last, list.length];
    },
    [2, 0],
  ],
  [
    'one occurrence is heard once, and not at all after "off"',
    ({ vent }) => {
      const heard: string[] = [];
      const hear = (word: string) => {
        heard.push(word);
        if (heard.length < 3) vent.trigger('outside:a', 'again');
      };
      vent.once('outside:a outside:b', hear).trigger('outside:a', 'a').trigger('outside:a', 'late').trigger('outside:b', 'b');
      vent.once('outside:a', hear).off('outside:a', hear).trigger('outside:a', 'gone');
      return heard;
    },
    ['a', 'b'],
  ],
  [
    'events and posts know who is looking at them',
    ({ Corvanta: { Model } }) => {
      const event = new Model.Event().set({ id: 5, start: '05-03-2090 19:30:00' }, { fromServer: true });
      event.convertDates();
      return [event.canBeEdited(), event.toFullCalendar().editable, new Model.Post().canBeEdited(), event.attributes.start];
    },
    [true, true, true, '2090-03-05 19:30:00'],
  ],
  [
    'lists order themselves',
    ({ Corvanta: { Model } }) => {
      const rows = [1, 2].map(id => ({ id, created: `209${-id + 3}-01-01 00:00:00`, modified: `209${id}-01-01 00:00:00` }));
      const lists = [new Model.PostCollection(rows).sortByModified(), new Model.EventSharePostImageCollection(rows).sortByCreated()];
      return lists.map(list => list.at(0).id);
    },
    [2, 2],
  ],
  [
    "a question's record stores, shows and tests its answer",
    ({ Core: { Model } }) => {
      const question = new Model.TextFieldQuestionTile();
      const untouched = question.setData();
      const stored = new Model.SubmissionData({ data: { text: 'Yes' } });
      question.getData(stored);
      const data = question.setData();
      return [untouched, data, question.setScore(), question.getDisplayData(stored), question.checkContains(data, 'Yes')];
    },
    [{}, { text: 'Yes' }, 0, 'Yes', true],
  ],
  [
    'a feature that runs does not start again',
    ({ Core, Corvanta, vent }) => {
      let more = 0;
      const { on } = vent;
      vent.on = (...given: unknown[]) => (more++, on.apply(vent, given));
      for (const feature of [Core, Corvanta]) void feature.start();
      delete vent.on;
      return more;
    },
    0,
  ],
];

test('code from outside finds each published name, and it does what it says', async ({ portal, app, page }) => {
  for (const open of [portal, app]) {
    await open('corporate@example.com');
    for (const [owner, names] of Object.entries(members)) {
      const isThere = ([path, name]: string[]) => name! in ((path ? (window.VESKA as any)[path!] : window.VESKA) ?? {});
      for (const name of names.split(/\s+/))
        await page.waitForFunction(isThere, [owner, name]).catch(() => expect(`${owner}.${name}`).toBe('published'));
    }
  }
  await portal('corporate@example.com', '/residents');
  await page.waitForFunction(() => 'Helper' in window.VESKA && 'createPost' in (window.VESKA as any).Corvanta);
  await page.evaluate(() => (window.VESKA as any).Corvanta.allPromise);
  for (const [name, call, outcome] of calls) {
    const found = await page.evaluate(`(${call})(window.VESKA)`);
    expect.soft(found, name).toEqual(outcome);
  }
});
