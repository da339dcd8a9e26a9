/*
 * Walks the Rondas screen in a real browser, against a server whose data the test can also write
 * directly. The screen creates "Cobertura"; the test then writes the execution a guard's phone
 * would produce and checks that the page follows. Next it registers a reason for the lost 07:00
 * round, and last it seeds a round-the-clock post to check a day in the middle of a long
 * execution, before and after its round is deleted. The steps share one page and one database, so
 * their order matters: each block relies on the records left by the one before.
 */
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { ExecucaoRonda, JustificativaRonda, Ronda } from '../tipos'

// The clock decides the outcome: at 10:00 on 30 November the 07:00 round is already past, while
// the 10:00 one is the round being done.
percurso.use({ agora: '2026-11-30 10:00' })
percurso.describe.configure({ timeout: 180_000 })

/**
 * Takes a page or a locator, so the same helper searches the whole screen or one dialog. The exact
 * match keeps "Excluir" from also matching "Excluir Guarita de sempre".
 */
const botao = (onde: Pick<Page, 'getByRole'>, name: string) => onde.getByRole('button', { name, exact: true })

percurso(
  'a operação desenha uma ronda, vê o ponto ficar verde e diz por que outra se perdeu',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const central = await abrir('operacoes', '/app/rondas?aba=rondas')

    await botao(central, 'Nova ronda').click()
    const editor = central.getByRole('dialog')
    await editor.getByRole('textbox', { name: 'Nome', exact: true }).fill('Cobertura')
    await expect(editor.getByText('nenhum celular mostra esta ronda')).toBeVisible()
    const mapa = editor.locator('.leaflet-container')
    // Two clicks at the same height, 140 pixels apart, make two separate points; their order gives
    // ordem 1 and 2, checked below in the database.
    for (const x of [120, 260]) await mapa.click({ position: { x, y: 180 } })
    await expect(editor.getByText('2. Ponto 2', { exact: true })).toBeVisible()
    // A hora inteira entra sozinha na lista.
    const horarios = editor.getByLabel('Horários das voltas')
    // Typed key by key and without the colon: "0700" must become 07:00 by itself, with no Enter in
    // between, before "1000" starts the next entry.
    await horarios.pressSequentially('0700')
    await horarios.pressSequentially('1000')
    await botao(editor, 'Salvar ronda').click()
    await expect(central.getByText('Ronda criada!')).toBeVisible()
    await expect(central.getByRole('article').filter({ hasText: 'Cobertura' })).toContainText(
      /2 voltas por dia.*Sem posto nem pessoas/,
    )

    const [ronda] = await banco.buscar<Ronda>(`${RAIZ}/rondas`, { filtros: [['nome', '==', 'Cobertura']] })
    // Proves what was stored, not only what the page shows: the hours gained their colon and the
    // points kept the order of the clicks.
    expect(ronda).toMatchObject({ horarios: ['07:00', '10:00'], checkpoints: [{ ordem: 1 }, { ordem: 2 }] })
    const { id: rondaId, checkpoints } = ronda!
    // A das 07:00 só se perdeu se a ronda já existia a essa hora.
    await banco.atualizar(`${RAIZ}/rondas/${rondaId}`, { criadoEm: '2026-11-01T12:00:00Z' })
    const [primeiro] = checkpoints
    // 13:03 UTC is the 10:03 expected on the map title, three hours behind.
    const passagem = { checkpointId: primeiro!.id, nome: 'Ponto 1', em: '2026-11-30T13:03:00Z', lat: 0, lng: 0 }
    // The id is left out because the path gives it. The execution starts with no passages, so that
    // the point can first be seen as not yet passed; regra carries the same checkpoints as the
    // round.
    const execucao: Omit<ExecucaoRonda, 'id'> = {
      rondaId,
      rondaNome: 'Cobertura',
      clienteId: null,
      postoId: null,
      funcionarioId: 'f',
      funcionarioNome: 'Rui',
      iniciadaPorUid: 'u',
      autenticacao: null,
      confiancaFacial: null,
      rubricaDataUrl: null,
      justificativa: null,
      data: '2026-11-30',
      iniciadaEm: '2026-11-30T13:01:00Z',
      finalizadaEm: null,
      trilha: [],
      ultimaPosicao: null,
      passagens: [],
      totalCheckpoints: 2,
      status: 'em_andamento',
      regra: { carimbadaEm: '', tipo: 'percurso', checkpoints },
    }
    await banco.gravar(`${RAIZ}/rondas_execucoes/e1`, execucao)

    await central.getByRole('radio', { name: 'Agora' }).click()
    const aoVivo = central.getByRole('article').filter({ hasText: 'Cobertura' })
    await botao(aoVivo, 'Ver no mapa').click()
    await expect(aoVivo.getByTitle('Ponto 1 — ainda não passou')).toBeVisible()
    // Only the passages change, and the page is not reloaded: the title has to turn from "ainda
    // não passou" to "passou às 10:03" through the live read alone.
    await banco.atualizar(`${RAIZ}/rondas_execucoes/e1`, { passagens: [{ ...passagem, distanciaM: 4 }] })
    await expect(aoVivo.getByTitle('Ponto 1 — passou às 10:03')).toBeVisible()

    await central.getByRole('radio', { name: 'Dia a dia' }).click()
    const noite = central.locator('section').filter({ hasText: 'Cobertura' })
    await expect(noite).toContainText('em andamento')
    // Matched by its beginning, since the rest of the button's name changes once the reason is
    // registered.
    await noite.getByRole('button', { name: /^07:00/ }).click()
    const janela = central.getByRole('dialog')
    await janela.getByRole('combobox', { name: 'Motivo' }).click()
    // Looked up on the page, not inside the dialog, so it is found wherever the list of options is
    // drawn.
    await central.getByRole('option', { name: 'Sem efetivo no horário' }).click()
    await botao(janela, 'Registrar').click()
    await expect(noite.getByRole('button', { name: /^07:00/ })).toContainText('Sem efetivo no horário')
    // The record is read apart from the page, so it is polled until it arrives. Its id joins
    // round, day and hour without the colon, as in "_2026-11-30_0700".
    await expect
      .poll(() => banco.ler<JustificativaRonda>(`${RAIZ}/rondas_justificativas/${rondaId}_2026-11-30_0700`))
      .toMatchObject({ tipo: 'nao_iniciada', pendente: false, porNome: 'Marcelo Brito (coordenação)' })

    // Num posto de 24 horas, quem o fez dias a fio e já saiu cumpriu também os dias do meio.
    const sempre = { nome: 'Guarita de sempre', tipo: 'permanencia', checkpoints, criadoEm: '2026-01-01T12:00:00Z' }
    // A single window from 00:00 to 23:59 makes the whole day count, with the first point as its
    // only base.
    const janelasBase = [{ id: 'j', inicio: '00:00', fim: '23:59', pontoIds: [primeiro!.id] }]
    await banco.gravar(`${RAIZ}/rondas/sempre`, { ...sempre, janelasBase })
    // Opened on the 10th and closed on the 15th. The spread keeps rondaNome as "Cobertura", so the
    // "Guarita de sempre" expected below cannot come from that field.
    await banco.gravar(`${RAIZ}/rondas_execucoes/longa`, {
      ...execucao,
      rondaId: 'sempre',
      data: '2026-11-10',
      status: 'concluida',
      iniciadaEm: '2026-11-10T10:00:00Z',
      finalizadaEm: '2026-11-15T10:00:00Z',
    })
    // The 13th is neither the day it opened nor the day it closed, so a search by the execution's
    // own date would miss it.
    await navegar(central, '/app/rondas?dia=2026-11-13')
    await expect(central.locator('section').filter({ hasText: 'Guarita de sempre' })).toContainText('1/1 cumpridas')

    // Excluída, sai da lista; o que se fez nesse dia continua lá.
    await central.getByRole('radio', { name: 'Rondas', exact: true }).click()
    await botao(central, 'Excluir Guarita de sempre').click()
    await botao(central.getByRole('dialog'), 'Excluir').click()
    await expect(central.getByText('Ronda excluída.')).toBeVisible()
    await expect(central.getByRole('article').filter({ hasText: 'Guarita de sempre' })).toHaveCount(0)
    await navegar(central, '/app/rondas?dia=2026-11-13')
    await expect(central.locator('section').filter({ hasText: 'Guarita de sempre' })).toContainText('1/1 cumpridas')
  },
)
