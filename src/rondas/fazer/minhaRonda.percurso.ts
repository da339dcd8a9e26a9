/*
 * Drives the guard's round screen in a real browser against a test server, with faked position,
 * camera, clock and tag reader. Each scenario calls `abrirPosto` first, which stores a post, a
 * guard and a three-point round, then adjusts the round where it needs another kind. The phone is
 * then moved by changing its geolocation, and the outcome is checked twice: in what the screen
 * says and in the execution stored on the server. Server checks poll, because the phone's writes
 * arrive some time after the screen has moved on.
 */
import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import {
  cameraComImagem,
  DESCRITOR_DA_PRIMEIRA,
  percursoComCamera as percurso,
} from '@ferramentas/percursos/cameraFalsa'
import { cortarRede, riscar } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { imagemDoQr } from '@/data/qr/desenhoDoQr'
import type { AlteracaoDaRonda, ExecucaoRonda, FotoRonda, JustificativaRonda, PontoDeRonda, Ronda } from '../tipos'
import { textoDoQrDoPonto } from './confirmarPonto'

// The scenarios hang on this hour: the 18:00 round is due, the 16:00 one is already lost, and the
// night shift is just beginning.
percurso.use({ agora: '2026-11-30 18:00' })
percurso.describe.configure({ timeout: 300_000 })

/**
 * For steps that wait on the server, the position or the camera; what the screen should show at
 * once keeps the default wait.
 */
const DEMORA = { timeout: 60_000 }
const HOJE = '2026-11-30'
const UMA_HORA_MS = 3_600_000
const TELEFONE = { ...CELULAR, permissions: ['geolocation'] }
/**
 * The points lie 0.01 degrees of latitude apart, about 1.1 km, against a radius of 30 m, so
 * standing at one cannot confirm its neighbour.
 */
const PONTOS = ['Portaria', 'Doca', 'Terraço'].map(
  (nome, i): PontoDeRonda => ({
    id: `p${i + 1}`,
    nome,
    lat: -22.9 + i * 0.01,
    lng: -43.2,
    raioM: 30,
    ordem: i + 1,
  }),
)
/**
 * Takes the point's `ordem`, which starts at 1: `em(3)` is Terraço, at latitude -22.88.
 */
const em = (ordem: number) => ({ latitude: PONTOS[ordem - 1]!.lat, longitude: -43.2, accuracy: 8 })

const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true })
const ronda = (pagina: Page) => pagina.getByRole('article', { name: 'Perímetro' })
const continuar = (pagina: Page) => pagina.getByRole('button', { name: 'Toque para continuar' }).click(DEMORA)
const confirmado = (pagina: Page, nome: string) =>
  expect(pagina.getByRole('listitem').filter({ hasText: nome })).toContainText('Confirmado às', DEMORA)

/** Um posto com a sua conta, um vigilante e uma ronda de três pontos. */
async function abrirPosto({ meios: { banco } }: ServidorProprio, horarios: string[], descriptor?: number[]) {
  await banco.gravar(`${RAIZ}/postos/posto-da-ronda`, { nome: 'Galpão', clienteId: 'cliente-01', status: 'Ativo' })
  // Ties the account to the post and to no employee, so whoever holds the phone has to be
  // identified when a round starts.
  await banco.atualizar(`${RAIZ}/usuarios/${QUEM_ENTRA.colaborador.uid}`, {
    funcionarioId: null,
    postoId: 'posto-da-ronda',
  })
  const zelia = { funcionarioId: 'zelia', funcionarioNome: 'Zélia Quintanilha', postoId: 'posto-da-ronda' }
  await banco.gravar(`${RAIZ}/escalas/de-zelia`, { ...zelia, status: 'Ativo' })
  // Without a stored face the guard signs instead, which is why the scenarios that pass no
  // `descriptor` draw on the signature pad.
  if (descriptor) await banco.gravar(`${RAIZ}/biometria/de-zelia`, { funcionarioId: 'zelia', ativo: true, descriptor })
  const nova: Omit<Ronda, 'id'> = {
    nome: 'Perímetro',
    tipo: 'percurso',
    clienteId: 'cliente-01',
    postoId: 'posto-da-ronda',
    status: 'Ativo',
    funcionarioId: null,
    funcionarioNome: null,
    visivelA: ['posto-da-ronda'],
    horarios,
    duracaoMin: 60,
    checkpoints: PONTOS,
  }
  await banco.gravar(`${RAIZ}/rondas/perimetro`, nova)
  // The post's team is not written here but appears after the records above; opening the phone
  // before it exists could leave nobody to start the round.
  await expect.poll(() => banco.ler(`${RAIZ}/rondas_equipe/posto-da-ronda`), DEMORA).not.toBeNull()
  return async () => {
    // Gives undefined until a round has started, so callers poll it. Each scenario that uses it
    // creates a single execution, hence the first result is enough.
    const feitas = await banco.buscar<ExecucaoRonda>(`${RAIZ}/rondas_execucoes`, {
      filtros: [['rondaId', '==', 'perimetro']],
    })
    return feitas[0]
  }
}

percurso(
  'começa pelo rosto, dois pontos pela posição, e outro telefone do posto lê o QR do terceiro',
  async ({ abrir, browser, camera, servidor }) => {
    const feita = await abrirPosto(servidor, ['18:00'], DESCRITOR_DA_PRIMEIRA)
    const celular = await abrir('colaborador', '/app/minha-ronda', {
      ...TELEFONE,
      ...camera.aparelho,
      geolocation: em(1),
    })
    await expect(ronda(celular).getByText('Volta das 18:00 — é agora')).toBeVisible(DEMORA)
    await botao(celular, 'Iniciar').click()
    await continuar(celular)
    await confirmado(celular, 'Portaria')
    await celular.context().setGeolocation(em(2))
    await continuar(celular)
    await confirmado(celular, 'Doca')

    // The second phone's camera shows the QR of `p3`, whose text is made from both the round's id
    // and the point's id.
    const qr = await cameraComImagem(browser, imagemDoQr(textoDoQrDoPonto('perimetro', 'p3')))
    const outro = await abrir('colaborador', '/app/minha-ronda', {
      // Longe demais para se confirmar pela posição, por larga que seja a margem dela, e perto o bastante para o QR.
      ...TELEFONE,
      chromium: [qr],
      geolocation: { ...em(3), latitude: em(3).latitude + 0.0005, accuracy: 30 },
    })
    // The offset of 0.0005 degrees of latitude is about 55.6 m, shown as 56 m and beyond the 30 m
    // radius.
    await expect(outro.getByText('a 56 m')).toBeVisible(DEMORA)
    await botao(outro, 'Ler o QR do ponto').click()
    await expect(outro.getByText('Todos os pontos confirmados')).toBeVisible(DEMORA)
    // The first phone confirmed just two points; it has to learn of the third, and of the end,
    // from what the other one sent.
    await expect(celular.getByText('🏁 Ronda concluída — todos os pontos verdes!')).toBeVisible(DEMORA)
    await expect(ronda(celular)).toBeVisible(DEMORA)

    // Arrays must match in length too, so this also proves that no point was recorded twice by the
    // two phones.
    await expect.poll(feita, DEMORA).toMatchObject({
      status: 'concluida',
      autenticacao: 'facial',
      funcionarioId: 'zelia',
      data: HOJE,
      totalCheckpoints: 3,
      passagens: [{ checkpointId: 'p1' }, { checkpointId: 'p2' }, { checkpointId: 'p3', via: 'qr' }],
    })
  },
)

percurso(
  'a volta perdida pede o motivo; a seguinte faz-se sem sinal, com a página recarregada no meio e o telefone uma hora adiantado',
  async ({ abrir, servidor }) => {
    // With a duration of 60 minutes, the 16:00 round ended at 17:00 and is lost by 18:00, while
    // the second one is due.
    const feita = await abrirPosto(servidor, ['16:00', '18:00'])
    const celular = await abrir('colaborador', '/app/minha-ronda', {
      ...TELEFONE,
      ...ABRE_SEM_REDE,
      geolocation: em(1),
    })
    await celular.context().clock.setSystemTime(servidor.agora() + UMA_HORA_MS)
    // Reloading makes the page start with the wrong clock, instead of having it change halfway
    // through.
    await celular.reload()
    await botao(celular, 'Iniciar').click(DEMORA)
    await expect(celular.getByText('Volta das 16:00 não foi realizada.')).toBeVisible()
    await botao(celular, 'Emergência').click()
    await riscar(celular.getByLabel('Quadro para assinar'))
    await botao(celular, 'Confirmar ✔').click()
    await continuar(celular)
    await confirmado(celular, 'Portaria')
    const motivo = () =>
      servidor.meios.banco.ler<JustificativaRonda>(`${RAIZ}/rondas_justificativas/perimetro_${HOJE}_1600`)
    // Checked before the network is cut, so the explanation is known to have reached the server.
    // The key joins round, day and time: `perimetro_2026-11-30_1600`.
    await expect.poll(motivo, DEMORA).toMatchObject({ pendente: true, tipo: 'nao_iniciada' })

    await cortarRede(celular)
    await celular.context().setGeolocation(em(2))
    await continuar(celular)
    // O que se acaba de fechar ainda sai do histórico: recarregar nesse instante seria voltar.
    await expect.poll(() => celular.evaluate(() => history.state)).not.toHaveProperty('janelaDoApp')
    // There is no network at this point, so both the page and the round in progress have to come
    // from what the phone keeps.
    await celular.reload()
    await confirmado(celular, 'Doca')
    await celular.context().setGeolocation(em(3))
    await expect(celular.getByText('Todos os pontos confirmados')).toBeVisible(DEMORA)
    // The last point was confirmed offline; the server can learn that the round is complete only
    // from here on.
    await celular.context().setOffline(false)
    await expect.poll(async () => (await feita())?.status, DEMORA).toBe('concluida')
    const { passagens, finalizadaEm } = (await feita())!
    // The exact list shows that neither the reload nor the late sending lost, repeated or
    // reordered a point.
    expect(passagens.map(({ checkpointId }) => checkpointId)).toEqual(['p1', 'p2', 'p3'])
    // Times taken from the phone's own clock would be about 60 minutes ahead and fail. The
    // 30-minute margin tells that apart from the little time the scenario itself takes.
    for (const hora of [...passagens.map(passagem => passagem.em), finalizadaEm!])
      expect(Date.parse(hora)).toBeLessThan(servidor.agora() + UMA_HORA_MS / 2)
  },
)

percurso('o ponto base começa sozinho, avisa de quem sai dele, e guarda a explicação', async ({ abrir, servidor }) => {
  const feita = await abrirPosto(servidor, [])
  // Turns the round into a base post with one window, 17:00 to 23:00, which already contains
  // 18:00, so it can start without anyone pressing a button.
  await servidor.meios.banco.atualizar(`${RAIZ}/rondas/perimetro`, {
    tipo: 'permanencia',
    janelasBase: [{ id: 'j', inicio: '17:00', fim: '23:00', pontoIds: ['p1'], metaPct: 80 }],
    inicioAutomatico: { ativo: true, funcionarioId: 'zelia', funcionarioNome: 'Zélia Quintanilha', ligadoPor: 'Marta' },
  })
  const celular = await abrir('colaborador', '/app/minha-ronda', { ...TELEFONE, geolocation: em(1) })
  await expect(celular.getByText('Ronda de Zélia iniciada automaticamente.')).toBeVisible(DEMORA)
  await expect(celular.getByText('No ponto: Portaria')).toBeVisible(DEMORA)
  // Doca is a point of the round but is not in the window's `pontoIds`, so being there counts as
  // having left.
  await celular.context().setGeolocation(em(2))
  await expect(celular.getByText('Saiu do ponto — o tempo só volta a contar em Portaria.')).toBeVisible(DEMORA)
  await botao(celular, 'Dizer por que estou fora').click()
  await botao(celular, 'Apoio a outra viatura').click()
  await botao(celular, 'Enviar').click()
  // Numa máquina ocupada, a tela não espera pelo servidor até o fim.
  await expect(celular.getByText(/^Justificativa (enviada — a supervisão foi avisada|salva — sobe)/)).toBeVisible()
  // Leaving the point does not end the round, and `totalCheckpoints` is 0 because a base post is
  // not measured by points passed.
  await expect.poll(feita, DEMORA).toMatchObject({
    status: 'em_andamento',
    inicioAutomatico: true,
    inicioAutomaticoPor: 'Marta',
    totalCheckpoints: 0,
    justificativasBase: [{ texto: 'Apoio a outra viatura' }],
  })
})

percurso('no posto de 24 horas, quem chega diz que está lá, e a ronda do outro acaba', async ({ abrir, servidor }) => {
  await abrirPosto(servidor, [])
  const { banco } = servidor.meios
  // The night window ends at an earlier hour than it begins because it crosses midnight; together
  // the two cover 24 hours and meet at 18:00.
  const janela = (id: string, inicio: string, fim: string) => ({ id, inicio, fim, pontoIds: ['p1'], metaPct: 80 })
  const janelasBase = [janela('dia', '06:00', '18:00'), janela('noite', '18:00', '06:00')]
  await banco.atualizar(`${RAIZ}/rondas/perimetro`, { tipo: 'permanencia', janelasBase })
  // Stored directly, as if the earlier guard had begun at 06:00 in the post's time, which is 09:00
  // UTC. It is still open when the next shift arrives.
  const deRui: Omit<ExecucaoRonda, 'id'> = {
    rondaId: 'perimetro',
    rondaNome: 'Perímetro',
    clienteId: 'cliente-01',
    postoId: 'posto-da-ronda',
    visivelA: ['posto-da-ronda'],
    funcionarioId: 'rui',
    funcionarioNome: 'Rui Prado',
    iniciadaPorUid: QUEM_ENTRA.colaborador.uid,
    autenticacao: null,
    confiancaFacial: null,
    rubricaDataUrl: null,
    justificativa: null,
    data: HOJE,
    iniciadaEm: `${HOJE}T09:00:00.000Z`,
    finalizadaEm: null,
    passagens: [],
    trilha: [],
    ultimaPosicao: null,
    totalCheckpoints: 0,
    regra: { carimbadaEm: '', tipo: 'permanencia', checkpoints: PONTOS, janelasBase },
    status: 'em_andamento',
  }
  await banco.gravar(`${RAIZ}/rondas_execucoes/de-rui`, deRui)
  const celular = await abrir('colaborador', '/app/minha-ronda', { ...TELEFONE, geolocation: em(1) })
  await expect(celular.getByText('Rui Prado · desde as 06:00')).toBeVisible(DEMORA)
  await expect(celular.getByText('Turno das 18:00: quem está no posto agora?')).toBeVisible()
  await botao(celular, 'Dizer quem está').click()
  await riscar(celular.getByLabel('Quadro para assinar'))
  await botao(celular, 'Confirmar ✔').click()
  await expect(celular.getByText(/^Zélia Quintanilha · desde as 18:/)).toBeVisible(DEMORA)
  await expect(botao(celular, 'Dizer quem está')).toHaveCount(0)
  // The relief was made on this very phone, so the message meant for a round ended elsewhere must
  // not appear.
  await expect(celular.getByText('A ronda foi encerrada em outro telefone.')).toHaveCount(0)
  const lida = () => banco.ler<ExecucaoRonda>(`${RAIZ}/rondas_execucoes/de-rui`)
  await expect.poll(async () => (await lida())?.status, DEMORA).toBe('concluida')

  // O papel do cliente diz quem esteve em cada turno.
  const central = await abrir('operacoes', '/app/acompanhamento-ao-vivo')
  await botao(central, 'Relatório').click()
  await central.getByRole('dialog').getByRole('combobox', { name: 'Cliente' }).click()
  const cliente = await banco.ler<{ nome: string }>(`${RAIZ}/clientes/cliente-01`)
  await central.getByRole('option', { name: cliente!.nome }).click()
  // The wait for the popup is set up before the click; the other way round, a window that opened
  // quickly could be missed.
  const [papel] = await Promise.all([central.waitForEvent('popup'), botao(central, 'Abrir relatório').click()])
  const feitas = papel.getByRole('article').filter({ hasText: 'Vigilante:' }).filter({ hasText: 'Perímetro' })
  // The minutes after 18 are left open because they depend on how long the steps above took; the
  // order, earlier guard first, is fixed.
  await expect(feitas).toContainText([
    /06:00–18:\d\d · Vigilante: Rui Prado/,
    /· 18:\d\d · Vigilante: Zélia Quintanilha/,
  ])
})

/** O leitor de etiquetas que o navegador do telefone teria: `encostar` faz as vezes da etiqueta. */
function porLeitorDeEtiquetas() {
  // Runs inside the page, so it cannot use anything declared outside the function.
  class NDEFReader {
    onreading: ((lida: { serialNumber: string }) => void) | null = null
    async scan() {
      // `encostar` exists once the page has called `scan`, and it looks up `onreading` at each
      // tap, so a handler assigned later still receives the reading.
      Object.assign(globalThis, { encostar: (serialNumber: string) => this.onreading?.({ serialNumber }) })
    }
  }
  Object.assign(globalThis, { NDEFReader })
}

percurso(
  'a foto obrigatória, a etiqueta, e a alteração que se escreve enquanto a volta acaba',
  async ({ abrir, camera, servidor }) => {
    const feita = await abrirPosto(servidor, ['18:00'])
    const { banco } = servidor.meios
    const [portaria, doca, terraco] = PONTOS
    // Gives each point its own way of being confirmed: position plus photo for the first, tag for
    // the second, position alone for the third.
    await banco.atualizar(`${RAIZ}/rondas/perimetro`, {
      checkpoints: [{ ...portaria, fotoObrigatoria: true }, { ...doca, confirmacao: 'nfc', nfc: '04:a2:3f' }, terraco],
    })
    const celular = await abrir('colaborador', '/app/minha-ronda', {
      ...TELEFONE,
      ...camera.aparelho,
      geolocation: em(1),
    })
    // Installed before the round starts, so the page finds the reader when it looks for one. It
    // lives in the loaded page and would be lost in a reload.
    await celular.evaluate(porLeitorDeEtiquetas)
    const fotografar = async () => {
      await botao(celular, 'Tirar a foto').last().click(DEMORA)
      await botao(celular, 'Usar 1 foto').click(DEMORA)
    }
    await botao(celular, 'Iniciar').click(DEMORA)
    await riscar(celular.getByLabel('Quadro para assinar'))
    await botao(celular, 'Confirmar ✔').click()
    await continuar(celular)
    await expect(celular.getByText('A foto de Portaria é obrigatória.')).toBeVisible()
    await botao(celular, 'Fotografar agora').click()
    await fotografar()
    await expect(celular.getByText('📷 Foto de Portaria guardada.')).toBeVisible(DEMORA)

    // The phone is still at Portaria, so only the tag can confirm Doca. It reads `04A23F` where
    // the round has `04:a2:3f`: separators and case must not matter.
    await celular.evaluate(() => (globalThis as unknown as { encostar: (n: string) => void }).encostar('04A23F'))
    await continuar(celular)
    await confirmado(celular, 'Doca')

    await botao(celular, 'Registrar alteração').click()
    const janela = celular.getByRole('dialog', { name: 'Registrar alteração' })
    await janela.getByRole('combobox', { name: 'O que é' }).click()
    await celular.getByRole('option', { name: 'Iluminação apagada' }).click()
    await janela.getByLabel('O que aconteceu').fill('Refletor do terraço apagado')
    // O voltar do telefone fecha só o que está por cima, e pergunta pelo que se perderia; na pergunta, é "não".
    const pergunta = celular.getByRole('dialog', { name: 'Sair sem salvar?' })
    // Entre um voltar e outro passa menos do que um dedo demora: o navegador ainda vai a caminho da entrada da janela.
    const voltar = async () => {
      await expect.poll(() => celular.evaluate(() => history.state?.janelaDoApp)).toBe(true)
      await celular.goBack()
    }
    // The first back raises the question and the second answers "no", leaving the window beneath
    // open with its contents.
    const voltarEFicar = async () => {
      await voltar()
      await expect(pergunta).toBeVisible()
      await voltar()
      await expect(pergunta).toBeHidden()
    }
    await botao(celular, 'Fotografar').click()
    await botao(celular, 'Tirar a foto').last().click(DEMORA)
    await expect(botao(celular, 'Usar 1 foto')).toBeEnabled(DEMORA)
    // A photo has been taken but not yet accepted, so going back would lose it and has to ask.
    await voltarEFicar()
    await botao(celular, 'Usar 1 foto').click()
    await botao(celular, 'Fotografar').click()
    const visor = celular.getByRole('dialog', { name: 'Foto da alteração' })
    await expect(visor).toBeVisible()
    // The camera was reopened and nothing taken, so this back closes it without a question; the
    // next one reaches the form, which has text and a photo to lose.
    await voltar()
    await expect(visor).toBeHidden()
    await voltarEFicar()
    // Reaching the last point completes the round while the form is still open; what was written
    // there must survive and still be accepted.
    await celular.context().setGeolocation(em(3))
    await expect(celular.getByText('Todos os pontos confirmados')).toBeVisible(DEMORA)
    await continuar(celular)
    await botao(celular, 'Registrar').click()
    await expect(celular.getByText('Alteração registrada — a central já está vendo.')).toBeVisible(DEMORA)
    await expect(ronda(celular)).toBeVisible(DEMORA)

    await expect.poll(async () => (await feita())?.status, DEMORA).toBe('concluida')
    const { passagens } = (await feita())!
    // The empty object accepts whatever the third passage holds, but the list must have exactly
    // three. `nfcFinal` is the last four characters of the tag `04A23F`.
    expect(passagens).toMatchObject([{ fotoId: expect.any(String) }, { via: 'nfc', nfcFinal: 'A23F' }, {}])
    await expect
      .poll(() => banco.ler<FotoRonda>(`${RAIZ}/rondas_fotos/${passagens[0]!.fotoId}`))
      .toMatchObject({
        pontoNome: 'Portaria',
      })
    const [alteracao] = await banco.buscar<AlteracaoDaRonda>(`${RAIZ}/rondas_alteracoes`, {
      filtros: [['rondaId', '==', 'perimetro']],
    })
    // The form was opened before the phone reached Terraço, yet the record carries that point. The
    // single entry in `fotos` shows that the camera closed without a shot added nothing.
    expect(alteracao).toMatchObject({
      categoria: 'Iluminação apagada',
      pontoNome: 'Terraço',
      fotos: [expect.stringMatching(/^data:image/)],
    })
  },
)
