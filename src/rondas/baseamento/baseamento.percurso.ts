/*
 * Follows one base-point night from stored data to the screens and documents that show it,
 * checking that they agree on the minutes. The night is written as still in progress, the clock
 * moves past the end of the window, and the closing and summary routines run in that order. The
 * same figures are then looked for in the saved summary, the adherence table, the CSV, the
 * printout, the round's dialog and the client report.
 */
import { readFile } from 'node:fs/promises'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { ExecucaoRonda, Ronda } from '../tipos'
import type { ResumoDaNoite } from './resumoDaNoite'

// The clock starts four hours before the window opens, with the night's data already written ahead
// of it.
percurso.use({ agora: '2026-11-30 18:00' })
percurso.describe.configure({ timeout: 240_000 })

const CLIENTE = 'cliente-da-praca'
const pontos = [{ id: 'a', nome: 'Largo do Machado', lat: -22.93, lng: -43.18, raioM: 30, ordem: 1 }]
/**
 * The window lasts 420 minutes, and its 80% target demands 336, the 5h36 expected further down.
 */
const ronda: Omit<Ronda, 'id'> = {
  nome: 'Viatura do largo',
  tipo: 'permanencia',
  clienteId: CLIENTE,
  postoId: null,
  status: 'Ativo',
  funcionarioId: null,
  funcionarioNome: null,
  visivelA: [],
  criadoEm: '2026-11-30T12:00:00Z',
  checkpoints: pontos,
  janelasBase: [{ id: 'j', inicio: '22:00', fim: '05:00', pontoIds: ['a'], metaPct: 80 }],
}

/** Começa dez minutos depois da hora, sai por quase uma hora e, às três, o celular deixa de dar notícia. */
function noite(): Omit<ExecucaoRonda, 'id'> {
  // The explicit offset keeps the fixture independent of the time zone of the machine that runs
  // it.
  const comeco = Date.parse('2026-11-30T22:10:00-03:00')
  // One position every five minutes, the last at 03:00. Positions 22 to 30, from 00:00 to 00:40,
  // lie 0.02 degrees of latitude away, roughly two kilometres, far beyond the 30-metre radius.
  const trilha = Array.from({ length: 59 }, (_, i) => ({
    lat: i >= 22 && i <= 30 ? -22.95 : -22.93,
    lng: -43.18,
    em: new Date(comeco + i * 300_000).toISOString(),
  }))
  // Left open on purpose: the closing routine has to be what turns it into 'concluida'.
  return {
    rondaId: 'largo',
    rondaNome: ronda.nome,
    clienteId: CLIENTE,
    postoId: null,
    funcionarioId: 'f',
    funcionarioNome: 'Rui Prado',
    iniciadaPorUid: 'u',
    autenticacao: null,
    confiancaFacial: null,
    rubricaDataUrl: null,
    justificativa: null,
    data: '2026-11-30',
    iniciadaEm: new Date(comeco).toISOString(),
    finalizadaEm: null,
    passagens: [],
    trilha,
    ultimaPosicao: trilha.at(-1)!,
    totalCheckpoints: 0,
    status: 'em_andamento',
    regra: { carimbadaEm: '', tipo: 'permanencia', checkpoints: pontos, janelasBase: ronda.janelasBase },
  }
}

// 420 minutos de janela: 245 no ponto, 50 fora, 115 sem sinal e 10 sem ninguém.
const NO_PONTO = '4h05'
/**
 * These texts and the numbers checked below depend on the trail above; change one and the others
 * must follow.
 */
const DA_JANELA = '7h00'

percurso(
  'uma noite de ponto base encerra-se sozinha, e todos dizem os mesmos minutos',
  async ({ abrir, servidor, irPara }) => {
    const { banco, rotinas } = servidor.meios
    await banco.gravar(`${RAIZ}/clientes/${CLIENTE}`, { nome: 'Associação do Largo' })
    await banco.gravar(`${RAIZ}/rondas/largo`, ronda)
    await banco.gravar(`${RAIZ}/rondas_execucoes/noite`, noite())
    const central = await abrir('operacoes', '/app/rondas?aba=aderencia&de=2026-11-01&ate=2026-11-30&busca=largo')

    // Past the 05:00 end of the window, so the night can be closed.
    await irPara('2026-12-01 06:10')
    await rotinas.rodar('encerrarRondas', 'demonstracao')
    // The summary routine runs after this wait, so it finds the night already closed.
    await expect.poll(() => banco.ler(`${RAIZ}/rondas_execucoes/noite`)).toMatchObject({ status: 'concluida' })
    await rotinas.rodar('resumoDasNoites', 'demonstracao')
    const resumo = await banco.ler<ResumoDaNoite>(`${RAIZ}/rondas_resumos/${CLIENTE}_2026-11-30`)
    // 245 of 420 is 58.3%, shown as 58 and below the 80% asked.
    expect(resumo?.placar).toEqual([
      {
        rondaId: 'largo',
        janela: 'Viatura do largo, 22:00–05:00',
        pct: 58,
        noPonto: 245,
        minutos: 420,
        metaCumprida: false,
      },
    ])

    await central.reload()
    const linha = central.getByRole('row').filter({ hasText: ronda.nome })
    await expect(linha).toContainText(NO_PONTO)
    await linha.getByRole('button', { name: 'Noites de Viatura do largo 22:00–05:00' }).click()
    const aNoite = central.getByRole('row').filter({ hasText: '30/11/2026' }).last()
    // In order: time at the point, verdict, outside, without signal and uncovered. Exact names
    // keep a short text from matching inside a longer cell.
    for (const celula of [`${NO_PONTO} de ${DA_JANELA}`, 'Não cumpriu', '50 min', '1h55', '10 min'])
      await expect(aNoite.getByRole('cell', { name: celula, exact: true })).toBeVisible()

    // The wait is set up together with the click, since an event fired before anyone listens would
    // be missed; the popups below do the same.
    const [planilha] = await Promise.all([
      central.waitForEvent('download'),
      central.getByRole('button', { name: 'Exportar CSV' }).click(),
    ])
    const [, daRonda = ''] = (await readFile(await planilha.path(), 'utf8')).split('\r\n')
    // Window, demand, time at the point, percentage, verdict, uncovered, outside and without
    // signal, the times in plain minutes.
    expect(daRonda).toContain('"420";"336";"245";"58";"Não cumpriu";"10";"50";"115"')

    const [papel] = await Promise.all([
      central.waitForEvent('popup'),
      central.getByRole('button', { name: 'Imprimir' }).click(),
    ])
    await expect(papel.getByRole('row').filter({ hasText: ronda.nome })).toContainText(NO_PONTO)
    await papel.close()

    await central.getByRole('radio', { name: 'Feitas' }).click()
    await central.getByRole('row').filter({ hasText: ronda.nome }).click()
    // The shortfall is 336 − 245 = 91 minutes, or 1h31.
    await expect(central.getByRole('dialog')).toContainText(
      `O combinado é no mínimo 5h36 no ponto. A viatura ficou ${NO_PONTO} — faltaram 1h31.`,
    )
    await central.keyboard.press('Escape')

    await central.getByRole('link', { name: 'Acompanhamento ao vivo' }).click()
    await central.getByRole('button', { name: 'Relatório' }).click()
    await central.getByRole('dialog').getByRole('combobox', { name: 'Cliente' }).click()
    await central.getByRole('option', { name: 'Associação do Largo (1 ronda)' }).click()
    const [relatorio] = await Promise.all([
      central.waitForEvent('popup'),
      central.getByRole('button', { name: 'Abrir relatório' }).click(),
    ])
    // The window is measured against its full 420 minutes; the round, checked next, against 410,
    // which makes 245 round to 60% instead of 58%.
    await expect(relatorio.getByText(`No ponto: ${NO_PONTO} de ${DA_JANELA}`)).toBeVisible()
    // A ronda, que começou dez minutos depois da janela, só responde pelas suas horas.
    await expect(relatorio.getByText(`No ponto 60% do tempo · ${NO_PONTO} de 6h50`)).toBeVisible()
  },
)
