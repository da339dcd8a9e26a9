/*
 * Drives the pages in a browser with Playwright, fed by a fake camera, to prove that people can
 * clock in by face on a wall clock, a tablet and a phone. Scenarios prepare one employee, her
 * schedule and usually her face straight in the server's database, act on the pages, then check
 * both what the screen says and what the server holds. The order of steps matters throughout:
 * copies must have reached the device before the network is cut, and the fake face must be chosen
 * before the clocking starts. The server's clock, which some scenarios set or move, decides what
 * counts as today.
 */
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { entradaDe } from '@ferramentas/base/entradas'
import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import {
  abrirBiometria,
  DESCRITOR_DA_PRIMEIRA,
  percursoComCamera as percurso,
} from '@ferramentas/percursos/cameraFalsa'
import { copiasGuardadas, cortarRede, navegar } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR, RAIZ } from '@ferramentas/percursos/percurso'
import { colecaoPorCaminho, lerConsulta } from '@nuvem/cliente/banco'
import { expect, type Page } from '@playwright/test'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { escutar } from '@/data/ui/avisos/paraPercursos'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { horarioDosMinutos } from '@/escalas/jornada/horas'
import type { Posto } from '@/escalas/tipos'
import { CHAVE_DO_SINAL } from '@/shell/sessao/vigia'
import { criarRelogio, digitarPareamento, parearComo } from '../aparelhos/paraPercursos'
import type { Ponto } from '../tipos'

const ZELIA = 'Zélia Quintanilha'
/** O de "dispositivo-01". */
const POSTO_DO_RELOGIO = 'posto-08'

// The whole-scenario limit is five minutes because single waits inside run up to 60, 120 and 150
// seconds; a smaller limit would end a scenario before its own waits could.
percurso.describe.configure({ timeout: 300_000 })

/**
 * The exact match applies to plain strings, so "Sair" cannot pick a longer label that contains it.
 * Playwright ignores it for regular expressions, which bring their own anchors.
 */
const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true })
const comprovante = (tablet: Page) => tablet.getByRole('region', { name: 'Comprovante' })
/**
 * For steps that wait on the camera, the face models or the server, where the default wait would
 * be too short. The same object serves clicks, expectations and polls.
 */
const DEMORA = { timeout: 60_000 }
/** A câmera só abre quando se chama o que isto devolve. */
async function segurarACamera(celular: Page): Promise<() => Promise<void>> {
  // A function cannot be sent out of the page as a value, so a handle to it is kept, and the
  // release below calls it back inside the page. The handle dies with the page: a reload would
  // drop both it and the replaced getUserMedia.
  const soltar = await celular.evaluateHandle(() => {
    const { mediaDevices } = navigator
    // Without the bind the browser rejects the call, since getUserMedia must run with mediaDevices
    // as its receiver.
    const abrir = mediaDevices.getUserMedia.bind(mediaDevices)
    let deixar = () => {}
    // The promise's executor runs at once, so deixar is already the real resolver when it is
    // returned further down.
    const vez = new Promise<void>(resolver => (deixar = resolver))
    // Requests made before the release queue behind the same promise. Once it has resolved, later
    // requests go straight through to the real camera function.
    mediaDevices.getUserMedia = pedido => vez.then(() => abrir(pedido))
    return deixar
  })
  // Calling it twice does no harm, as a settled promise ignores further resolves.
  return () => soltar.evaluate(deixar => deixar())
}
const comecar = (pagina: Page) => botao(pagina, 'Bater ponto').click(DEMORA)

/** Começa hoje, num plantão que abre à hora dada. */
async function admitirZelia({ meios: { banco }, agora }: ServidorProprio, postoId: string, horaEntrada = '08:00') {
  // The day comes from the server's clock and not from the machine's, because scenarios run at
  // chosen dates. The same day starts the employment and anchors the 12x36 cycle, so she is on
  // duty today.
  const hoje = diaNoFuso(agora())
  const ficha = { nome: ZELIA, status: 'Ativo', empresaId: '', cargo: 'Vigilante', admissao: hoje, pontoDesde: hoje }
  await banco.gravar(`${RAIZ}/funcionarios/zelia`, ficha)
  // The shift lasts twelve hours: '08:00' is 480 minutes, plus 720 gives 1200, which is '20:00'.
  // An hour that cannot be parsed has no fallback here.
  const horaSaida = horarioDosMinutos(minutosDoHorario(horaEntrada)! + 12 * 60)
  const jornada = { tipoJornada: '12x36', diaBase: hoje, horaEntrada, horaSaida, toleranciaAtrasoMin: 10 }
  const lotacao = { funcionarioId: 'zelia', funcionarioNome: ZELIA, postoId, status: 'Ativo' }
  await banco.gravar(`${RAIZ}/escalas/de-zelia`, { ...lotacao, ...jornada })
}

/**
 * The descriptor is that of the camera's first face, so showing 'primeira' is what makes her
 * recognisable. The name is a parameter because it may differ from the one on her employee record.
 */
const guardarORosto = ({ meios: { banco } }: ServidorProprio, nome = ZELIA) => {
  const rosto = { funcionarioId: 'zelia', nome, ativo: true, descriptor: DESCRITOR_DA_PRIMEIRA }
  return banco.gravar(`${RAIZ}/biometria/de-zelia`, rosto)
}

/** Sem um deles, ninguém é reconhecido. */
const arquivosDosModelos = () =>
  readdirSync(join(process.env.CONSTRUCAO!, 'pagina/models'), { recursive: true, encoding: 'utf8' }).filter(nome =>
    /\.(?:js|json|wasm|bin)$/.test(nome),
  )

/**
 * Runs inside the page, so it cannot use anything declared out here. Opening a cache that does not
 * exist yet creates it empty, which gives 0 instead of an error while polling.
 */
const modelosGuardados = async () => (await (await caches.open('modelos-do-rosto')).keys()).length

/** Sem elas, o relógio pede que se vire o rosto, o que a câmera destes percursos não faz. */
const palpebrasGuardadas = async () => !!(await caches.match('/models-v2/iris.bin'))

/**
 * Reads the server's database and not the device, so a clocking still pending on a tablet without
 * network does not appear here.
 */
const batidasDeZelia = async ({ meios: { banco } }: ServidorProprio) =>
  (await banco.buscar(`${RAIZ}/pontos`, { filtros: [['funcionarioId', '==', 'zelia']] })) as Ponto[]

percurso(
  'um relógio novo recusa um estranho e a fotografia que lhe mostram; quem é do posto bate e leva o comprovante',
  async ({ abrir, servidor, camera }) => {
    // The shift opens at the server's current hour, which makes an entry the step that fits right
    // now.
    await admitirZelia(servidor, POSTO_DO_RELOGIO, horaDoInstante(servidor.agora()))
    const rh = await abrir('rh', '/app/funcionarios', camera.aparelho)
    await abrirBiometria(rh, ZELIA)
    await botao(rh, 'Tirar foto').click(DEMORA)
    await expect(rh.getByText(`Biometria de ${ZELIA} cadastrada!`)).toBeVisible(DEMORA)
    const central = await abrir('operacoes', '/app/dispositivos')
    const credenciais = await criarRelogio(central, 'Relógio do Estacionamento', 'Shopping Baía Azul S.A.')
    await navegar(central, '/app/ponto-tempo-real')
    await central.getByPlaceholder('Pessoa, cargo').fill(ZELIA)
    await central.getByRole('radio', { name: 'Por pessoa' }).click()
    // The board stays open on this row from before the clocking. The later check uses the same
    // page without reloading it, so it also proves that the change arrives by itself.
    const noQuadro = central.getByRole('row', { name: ZELIA })
    await expect(noQuadro).not.toContainText('Bateu ponto')
    const tablet = await abrir('ninguem', '/parear', camera.aparelho)
    await digitarPareamento(tablet, credenciais)

    // This face blinks but was not registered, so the refusal has to come from who it is and not
    // from a missing sign of life.
    await camera.mostrar('segunda', 'piscando')
    await comecar(tablet)
    await expect(tablet.getByText('Rosto não reconhecido')).toBeVisible(DEMORA)
    await botao(tablet, 'Cancelar').click()

    // Now the right face, shown without the blinking. It must be recognised far enough to be asked
    // to blink, and still not be allowed to clock in.
    await camera.mostrar('primeira', 'na mão')
    await comecar(tablet)
    await expect(tablet.getByText('Pisque os olhos devagar')).toBeVisible(DEMORA)
    // The pattern finds either the resting button or the entry button, and the text must end up as
    // the resting one. The long wait lets the attempt run out by itself.
    await expect(botao(tablet, /^(Bater ponto|Entrada)/)).toHaveText('Bater ponto', { timeout: 150_000 })
    await expect(tablet.getByRole('alert')).toContainText('o ponto NÃO foi batido')

    await camera.mostrar('primeira', 'piscando')
    await comecar(tablet)
    await expect(botao(tablet, /^Saída aguarda/)).toBeDisabled(DEMORA)
    await expect(botao(tablet, 'Entrada próximo')).toBeFocused()
    // The double click is deliberate: two quick presses must leave one record, which the empty
    // remainder of the list confirms below.
    await botao(tablet, 'Entrada próximo').dblclick()
    await expect(comprovante(tablet)).toContainText('Entrada registrada', DEMORA)
    await expect(comprovante(tablet)).toBeFocused()
    const noComprovante = await comprovante(tablet).textContent()
    const [batida, ...outras] = await batidasDeZelia(servidor)
    expect(outras).toEqual([])
    expect(batida).toMatchObject({
      tipo: 'Entrada',
      nsr: 1,
      liveness: true,
      postoId: POSTO_DO_RELOGIO,
      clienteId: 'cliente-03',
    })
    // The receipt may pad the number with zeros, hence the 0*: for number 1, both "NSR1Hash…" and
    // "NSR0001Hash…" match. The text content joins the fields without spaces, and the hash must be
    // the last thing in it.
    expect(noComprovante).toMatch(new RegExp(`NSR0*${batida!.nsr}Hash${batida!.hash}$`))

    // The same person straight after a valid clocking must be stopped before any step is offered.
    await comecar(tablet)
    await expect(tablet.getByText('Ponto recente — aguarde')).toBeVisible(DEMORA)

    await expect(noQuadro).toContainText('Bateu ponto')
    await navegar(rh, '/app/ponto-auditoria?pessoa=zelia')
    await rh.getByRole('row', { name: ZELIA }).click()
    await expect(rh.getByRole('dialog')).toContainText(`NSR${batida!.nsr}Hash${batida!.hash}`)
  },
)

percurso.describe('numa segunda-feira, às 18h', () => {
  // Shared by both scenarios of this group. With the default shift of 08:00 to 20:00, the day is
  // already ten hours in.
  percurso.use({ agora: '2026-11-30 18:00' })

  percurso(
    'recarregado sem rede, o tablet reconhece e guarda a batida, que chega uma vez; desativado, não recebe mais nada',
    async ({ abrir, servidor, camera, irPara, nuvemDe }) => {
      const { banco } = servidor.meios
      await admitirZelia(servidor, POSTO_DO_RELOGIO)
      // 20:00 UTC is 17:00 local time, the hour the tablet shows later. The entry belongs to
      // another post, so the tablet must know of an open shift that did not start on it.
      const entrada = { funcionarioId: 'zelia', tipo: 'Entrada', data: '2026-11-30T20:00:00.000Z', postoId: 'posto-01' }
      await banco.gravar(`${RAIZ}/pontos/noutro-posto`, entrada)
      await guardarORosto(servidor)
      const tablet = await abrir('tablet', '/relogio', { ...ABRE_SEM_REDE, ...camera.aparelho })
      await expect(botao(tablet, 'Bater ponto')).toBeVisible(DEMORA)
      // Counted before the tablet clocks anything, because the next sequence number is checked
      // against it: with 4 stored records the new one must be number 5.
      const numeradas = await banco.buscar(`${RAIZ}/pontos`, { filtros: [['dispositivoId', '==', 'dispositivo-01']] })
      // The network may be cut only once this file is cached. Otherwise the reloaded page would
      // ask for a turn of the head, which the fake camera cannot give.
      await expect.poll(() => tablet.evaluate(palpebrasGuardadas), DEMORA).toBe(true)

      await cortarRede(tablet)
      // Twelve hours after the 17:00 entry and past midnight, so the exit has to be joined to an
      // entry from the day before.
      await irPara('2026-12-01 05:00')
      // Reloading after the cut forces the page, the faces and the models to come from what the
      // tablet has stored.
      await tablet.reload()
      await camera.mostrar('primeira', 'piscando')
      await comecar(tablet)
      await expect(botao(tablet, 'Entrada ✓ 17:00')).toBeDisabled(DEMORA)
      await botao(tablet, 'Saída próximo').click()
      await expect(comprovante(tablet)).toContainText('Pendente', DEMORA)
      // A second reload, so that the pending clocking has to survive outside the page's memory.
      await tablet.reload()
      await expect(botao(tablet, 'Bater ponto')).toBeVisible(DEMORA)
      // Still just the entry prepared above: the exit has not left the tablet.
      expect(await batidasDeZelia(servidor)).toHaveLength(1)

      await tablet.context().setOffline(false)
      const saidas = async () => (await batidasDeZelia(servidor)).filter(({ tipo }) => tipo === 'Saída')
      // Matching against a list of one element also fixes its length, so an exit sent twice would
      // fail here as surely as a wrong number.
      await expect.poll(saidas, DEMORA).toMatchObject([{ nsr: numeradas.length + 1 }])

      const semTela = await nuvemDe('tablet')
      const lerOsRostos = () => lerConsulta(colecaoPorCaminho(semTela.banco, RAIZ, 'biometria'), { de: 'servidor' })
      // This first read has to succeed. It shows that the later refusal comes from switching the
      // device off and not from a client that could never read.
      await lerOsRostos()
      await banco.atualizar(`${RAIZ}/dispositivos/dispositivo-01`, { ativo: false })
      await expect(tablet.getByRole('heading', { name: 'Aparelho desconectado' })).toBeVisible()
      await expect(lerOsRostos()).rejects.toMatchObject({ code: 'permission-denied' })
      expect(await saidas()).toHaveLength(1)
    },
  )

  percurso(
    'quem é de outro posto bate como cobertura: o turno espera confirmação, e o seu posto não vê falta',
    async ({ abrir, servidor, camera }) => {
      const { banco } = servidor.meios
      // Her post is posto-02 while the clock stands at posto-08, which is what turns this clocking
      // into a cover.
      await admitirZelia(servidor, 'posto-02')
      const [rosana] = await banco.buscar(`${RAIZ}/usuarios`, { filtros: [['nome', '==', 'Rosana Teixeira']] })
      await banco.atualizar(`${RAIZ}/usuarios/${rosana!.id}`, { 'permissoes.postosPermitidos': ['posto-02'] })
      // Corrigido o registro civil, o relógio já não a chama pelo nome com que se guardou o rosto.
      await guardarORosto(servidor, 'Pedro Quintanilha')
      // The record takes the old name first and then the right one, so a real change of name
      // happens after the face was saved. The updates are awaited in turn because the last one
      // must win.
      for (const nome of ['Pedro Quintanilha', ZELIA]) await banco.atualizar(`${RAIZ}/funcionarios/zelia`, { nome })
      const rh = await abrir('rh', '/app/funcionarios')
      await rh.locator('main input[enterkeyhint=search]').fill(ZELIA)
      const cartao = rh.getByRole('article').filter({ hasText: ZELIA })
      // It is 18:00, the shift opened at 08:00 with ten minutes of tolerance, and nothing was
      // clocked, so her own post counts an absence. The card stays open to see this change later.
      await expect(cartao).toContainText('Hoje falta')

      await camera.mostrar('primeira', 'piscando')
      const tablet = await abrir('ninguem', '/parear', camera.aparelho)
      await parearComo(tablet, servidor, 'dispositivo-01')
      await comecar(tablet)
      await expect(tablet.getByText('Zélia: não liberado neste relógio')).toBeVisible(DEMORA)
      await expect(tablet.getByText('e este relógio não atende esse posto')).toBeVisible()
      // Changed while the refusal is on the tablet's screen. The question about covering must then
      // appear without another press.
      await banco.atualizar(`${RAIZ}/dispositivos/dispositivo-01`, { aceitaEmpresaToda: true })
      await expect(tablet.getByText('Você não é deste posto. Está cobrindo alguém?')).toBeVisible(DEMORA)
      await botao(tablet, 'Posto extra, ou não sei quem faltou').click()
      await botao(tablet, 'Entrada próximo').click()
      await expect(comprovante(tablet)).toContainText(ZELIA, DEMORA)

      // The clocking made elsewhere has to reach her own post's view: the absence becomes a late
      // arrival.
      await expect(cartao).toContainText('Hoje atraso')
      await expect(cartao).not.toContainText('1 falta')
      const central = await abrir('operacoes', '/app/relatorios-escala')
      await central.getByRole('radio', { name: 'Cobertura por posto' }).click()
      const adiante = botao(central, 'Próxima página').last()
      await expect(central.getByText('Coberturas, dia a dia')).toBeVisible()
      // The row may be on a later page. Each attempt turns one page if it can and gives the row
      // half a second; the short inner limit keeps one attempt from using up the whole wait.
      await expect(async () => {
        if ((await adiante.isVisible()) && (await adiante.isEnabled())) await adiante.click()
        await expect(central.getByRole('row', { name: ZELIA })).toContainText('a confirmar pelo DP', { timeout: 500 })
      }).toPass()
    },
  )
})

percurso(
  'quem entra com sinal e só vê o início do aplicativo bate na garagem, e reabre lá o navegador sem sair da conta',
  async ({ abrir, servidor, camera, porLinhaFraca }) => {
    const { banco } = servidor.meios
    await admitirZelia(servidor, 'posto-02', horaDoInstante(servidor.agora()))
    const [conta] = await banco.buscar(`${RAIZ}/usuarios`, { filtros: [['role', '==', 'Colaborador']] })
    // Ties the account to her employee record, which is what makes it an account that clocks in
    // for itself.
    await banco.atualizar(`${RAIZ}/usuarios/${conta!.id}`, { funcionarioId: 'zelia' })
    await guardarORosto(servidor)
    const entrada = entradaDe(servidor, 'colaborador')
    // Not every kind of entry has a password, so this narrows the type for the login below and
    // stops early with a clear message.
    if (!('senha' in entrada)) throw new Error('A entrada do colaborador não tem senha.')
    // The phone reaches the server through this line, which can go dead while the browser still
    // believes it is online.
    const linha = await porLinhaFraca()
    const opcoes = { ...CELULAR, ...ABRE_SEM_REDE, ...camera.aparelho, baseURL: linha.endereco }
    const celular = await abrir('colaborador', '/app/campo', opcoes)
    // Only the start page has been opened so far, so the faces must have been copied without a
    // visit to the clocking page.
    await expect.poll(() => celular.evaluate(copiasGuardadas), DEMORA).toContain('biometria')

    await botao(celular, 'Mais').click()
    await botao(celular, 'Sair').click()
    await celular.getByRole('dialog').getByRole('button', { name: 'Sair' }).click()
    await celular.getByText('E-mail', { exact: true }).click()
    // The copies must be gone before the next login; otherwise the ones used later could be left
    // over from the first session.
    await expect.poll(() => celular.evaluate(copiasGuardadas)).toBe('')
    await celular.locator('[name=email]').fill(entrada.email)
    await celular.locator('[name=senha]').fill(entrada.senha)
    await botao(celular, 'Entrar').click()
    await celular.waitForURL('**/app/campo')
    // Every model file of the build has to be in the cache before the network goes, since
    // recognition fails if one is missing.
    await expect.poll(() => celular.evaluate(modelosGuardados), { timeout: 120_000 }).toBe(arquivosDosModelos().length)
    await cortarRede(celular)
    // Com as barras do telefone, e sem dados.
    linha.semSinal(true)
    // The line is already dead when the browser goes back to online. In the reverse order there
    // would be a moment of working network in which the phone could reach the server.
    await celular.context().setOffline(false)
    await celular.getByRole('link', { name: 'Ponto', exact: true }).click()
    await comecar(celular)
    await botao(celular, 'Entrada próximo').click(DEMORA)
    await expect(celular.getByText('Entrada de Zélia registrada ✔ (offline')).toBeVisible()

    const contexto = celular.context()
    // Closing the page and keeping its context preserves the storage, like a browser that is shut
    // and opened again.
    await celular.close()
    const haDezMinutos = [CHAVE_DO_SINAL, `${servidor.agora() - 10 * 60_000}`] as const
    // Init scripts run before the page's own, so the application starts up already seeing a signal
    // ten minutes (600,000 ms) old. The host check skips blank pages, where touching localStorage
    // throws.
    await contexto.addInitScript(sinal => location.host && localStorage.setItem(...sinal), haDezMinutos)
    const reaberto = await contexto.newPage()
    await reaberto.goto('/app/ponto-celular')
    await comecar(reaberto)
    // Takes whichever step is offered as the next one, as the message check below accepts any kind
    // of clocking.
    await reaberto.getByRole('button', { name: / próximo$/ }).click(DEMORA)
    await expect(reaberto.getByText(/ de Zélia registrada ✔ \(offline/)).toBeVisible()
  },
)

percurso(
  'o colaborador bate por um celular que traduz a página; de longe, a cerca recusa, salvo no posto que ele vai cobrir',
  async ({ abrir, servidor, camera }) => {
    const { banco } = servidor.meios
    const agora = horaDoInstante(servidor.agora())
    await admitirZelia(servidor, 'posto-02', agora)
    // With this on, being too far away refuses the clocking instead of just marking it.
    await banco.atualizar(`${RAIZ}/postos/posto-02`, { 'geo.bloquearFora': true })
    const { geo } = (await banco.ler(`${RAIZ}/postos/posto-02`)) as Posto
    const { lat, lng } = geo!
    const [conta] = await banco.buscar(`${RAIZ}/usuarios`, { filtros: [['role', '==', 'Colaborador']] })
    await banco.atualizar(`${RAIZ}/usuarios/${conta!.id}`, { funcionarioId: 'zelia' })
    await guardarORosto(servidor)

    const celular = await abrir('colaborador', '/app/ponto-celular', {
      ...CELULAR,
      ...camera.aparelho,
      tradutor: 'depois',
      permissions: ['geolocation'],
      geolocation: { latitude: lat + 0.01, longitude: lng },
    })
    // The camera must be held back before the attempt starts, as the replacement only affects
    // requests made after it.
    const soltarACamera = await segurarACamera(celular)
    // Listening starts before the button is pressed, or the first sentence could be missed.
    const ditas = await escutar(celular)
    await comecar(celular)
    // Ouve-se logo que se aperta, ainda sem imagem.
    await expect.poll(ditas).toContainEqual(expect.stringContaining('Aproxime o rosto da câmera'))
    await soltarACamera()
    await expect(celular.getByRole('main', { name: 'Bater ponto' })).toBeFocused()
    await botao(celular, 'Entrada próximo').click(DEMORA)
    // The phone stands 0.01 degree of latitude north of the post. On a sphere of radius 6,371 km
    // that is about 1111.9 metres, shown as 1112.
    await expect(celular.getByText('Zélia está a 1112m do posto — aproxime-se para bater.')).toBeVisible()
    expect(await batidasDeZelia(servidor)).toEqual([])

    const data = diaNoFuso(servidor.agora())
    const cobertura = { funcionarioId: 'zelia', postoId: 'posto-03', data, horario: `${agora}–${agora}` }
    // The second post receives the first one's fence moved by the same 0.01 degree, so the phone
    // is now exactly at its centre while still far from her own post.
    await banco.atualizar(`${RAIZ}/postos/posto-03`, { geo: { ...geo, lat: lat + 0.01 } })
    await banco.gravar(`${RAIZ}/turnos/de-zelia`, { ...cobertura, origem: 'avulso', estado: 'publicado' })
    // The refused attempt is still open on the buttons, so it is cancelled and started afresh with
    // the new shift in place.
    await botao(celular, 'Cancelar').click()
    await comecar(celular)
    await botao(celular, 'Entrada próximo').click(DEMORA)
    await expect(celular.getByText('Entrada de Zélia registrada ✔ 📍')).toBeVisible()
    await expect(celular.getByRole('region', { name: 'Últimas batidas' })).toBeFocused()
    await expect(celular.getByRole('listitem').filter({ hasText: 'GPS Validado' })).toContainText('Entrada')
    // Number 1 shows that the refused attempt used up no sequence number, and the post is the one
    // she covers, not the one she is assigned to.
    await expect
      .poll(() => batidasDeZelia(servidor))
      .toMatchObject([{ nsr: 1, dispositivoId: `cel-${conta!.id}`, postoId: 'posto-03' }])
  },
)
