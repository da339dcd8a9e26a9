/*
 * Checks what a client is charged, and what the planning shows, when a contract stops or shrinks
 * for January and returns in February. The first group plays suspensions and billing runs along
 * one timeline, then reads invoices, pending items, month-closing obstacles and the situation by
 * day. The second group changes how many guards a posto expects, and checks both the measurement
 * and the staffing board. In both, the day a change is told and the day it takes effect are
 * separate, and the results must follow the latter. All cases share one database and one clock.
 */
import { describe, expect, test } from 'vitest'
import type { Ferias } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diasDoMes } from '@/data/calendario/dias'
import { comOsTurnos, criarQuadro, SEM_TURNOS } from '@/escalas/agenda/quadro'
import { gravarReparticao } from '@/escalas/postos/salvarPosto'
import type { LinhaPrevista, Lotacao, Posto } from '@/escalas/tipos'
import { situacaoDoContrato } from '@/faturamento/contratos/contratoSituacao'
import { calcularAFaturar } from '@/faturamento/emitir/aFaturar'
import { impedimentosDoMes } from '@/faturamento/fechamento/fecharOMes'
import { apurarNoServidor } from '@/faturamento/medir/gravarMedicao'
import type { Medicao } from '@/faturamento/medir/tipos'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { abrirCasa } from './paraTestes'

/* O contrato de uma escola descansa em janeiro, ou fica com um vigilante só, e volta em fevereiro. */

const { em, gravar, ler, rotina } = await abrirCasa('2026-12-01')
const CHEIO = 20_000_00

await gravar('config/faturamento', { auditoria: { ligada: false } })
await gravar('empresas/e', { nome: 'Atalaia', cnpj: '11222333000181' })
await gravar('clientes/escola', { nome: 'Escola' })

describe('suspenso em janeiro, e de volta em fevereiro', () => {
  /** O dia em que se disse que descansa, e o dia em que se disse que voltou. */
  const DITO: Record<string, [suspenso: Dia, deVolta: Dia]> = {
    'a-tempo': ['2027-01-04', '2027-02-01'],
    'de-vespera': ['2026-12-28', '2027-01-29'],
    depois: ['2027-02-10', '2027-02-11'],
  }

  test('cobra-se dezembro e fevereiro, e nada de janeiro, diga-se quando se disser', async () => {
    // Returns a function instead of acting at once, so the step can wait for its place in the
    // timeline. It writes just status and valeDesde and relies on the contract's other fields
    // staying, since numero is read later.
    const dizer = (numero: string, dia: Dia, status: string, valeDesde: Dia) => async () => {
      em(dia, '05:00')
      await gravar(`contratos/${numero}`, { status, valeDesde })
    }
    const faturar = (dia: Dia) => async () => {
      em(dia, '06:00')
      await rotina('faturarOMes')
    }
    // Each run bills the month before it: 1 January for December, 1 February for January and 1
    // March for February.
    const vida: [Dia, () => Promise<void>][] = ['2027-01-01', '2027-02-01', '2027-03-01'].map(dia => [
      dia,
      faturar(dia),
    ])
    for (const [numero, [suspenso, deVolta]] of Object.entries(DITO)) {
      const daEscola = { clienteId: 'escola', empresaId: 'e', vigenciaInicio: '2026-02-01', diaVencimento: 10 }
      await gravar(`contratos/${numero}`, { ...daEscola, numero, status: 'Ativo', valorMensalCentavos: CHEIO })
      // The effective dates are the same for all three contracts, 1 January and 1 February,
      // however early or late they were told.
      vida.push([suspenso, dizer(numero, suspenso, 'Suspenso', '2027-01-01')])
      vida.push([deVolta, dizer(numero, deVolta, 'Ativo', '2027-02-01')])
    }
    // Steps run strictly one after another because each moves the shared clock before it writes or
    // bills; running them together would mix their dates.
    for (const [, acontece] of vida.sort(([a], [b]) => a.localeCompare(b))) await acontece()

    const nada = { encerramentos: [], medicoes: [], empresas: [], clientes: [], postos: [] }
    const contratos = await ler<Contrato>('contratos')
    const faturas = await ler<Fatura>('faturas')
    const dados = { ...nada, contratos, faturas, hoje: '2027-02-28' }
    // Every matching invoice is kept, without removing repeats, so a month billed twice would show
    // up in the list.
    const cobrados = (numero: string) =>
      faturas.flatMap(({ contratoId, competencia }) => (contratoId === numero ? competencia! : [])).sort()
    expect(cobrados('a-tempo')).toEqual(['2026-12', '2027-02'])
    expect(cobrados('de-vespera')).toEqual(['2026-12', '2027-02'])
    // A prevista já tinha nascido quando se soube: espera por alguém, que lê porquê.
    expect(cobrados('depois')).toEqual(['2026-12', '2027-01', '2027-02'])

    const { itens } = calcularAFaturar({ ...dados, centralLigada: false, config: null })
    const deJaneiro = itens.filter(({ competencia }) => competencia === '2027-01')
    expect(deJaneiro.map(({ contratoId }) => contratoId)).toEqual(['depois'])
    expect(deJaneiro[0]!.alertas).toContain(
      'há uma prevista, mas o contrato não vigora neste mês — confira se é para faturar',
    )
    // December is already closed and January is being closed. The single invoice counted in the
    // expected text is the one left over from "depois".
    const fechar = { ...dados, mes: '2027-01', fechadoAte: '2026-12', notas: [], pedidos: [], cfgFat: null }
    expect(impedimentosDoMes(fechar).map(({ titulo }) => titulo)).toEqual(['1 fatura prevista sem emitir'])

    const deVespera = contratos.find(({ numero }) => numero === 'de-vespera')!
    const situacaoEm = (dia: Dia) => situacaoDoContrato(deVespera, [], dia).situacao
    // For the contract told early, the new status waits for its day: still active on 28 December
    // when the pause is announced, still suspended on 31 January although the return was told on
    // the 29th.
    expect(['2026-12-28', '2027-01-31', '2027-02-01'].map(situacaoEm)).toEqual(['ativo', 'suspenso', 'ativo'])
  })
})

describe('com um só vigilante em janeiro, e os outros três de férias', () => {
  const DE_DIA = { horaEntrada: '08:00', horaSaida: '17:00' }
  // This shift ends on the following day, so its hours cross midnight.
  const DE_NOITE = { horaEntrada: '22:00', horaSaida: '07:00' }
  const linha = ({ horaEntrada, horaSaida }: typeof DE_DIA, quantidade: number): LinhaPrevista => ({
    ...{ funcao: 'Vigilante', quantidade, escala: '5x2', horario: '' },
    ...{ horaInicio: horaEntrada, horaFim: horaSaida },
  })

  // In each row the guards bought add up to four, the number of employees created below, and
  // January keeps one. The last value is the shift of the guard who stays.
  test.each([
    ['fica o de dia', '2027-01-04', [linha(DE_DIA, 4)], [linha(DE_DIA, 1)], DE_DIA],
    ['fica o de dia, e só depois se disse', '2027-02-03', [linha(DE_DIA, 4)], [linha(DE_DIA, 1)], DE_DIA],
    ['fica o da noite', '2027-01-04', [linha(DE_DIA, 3), linha(DE_NOITE, 1)], [linha(DE_NOITE, 1)], DE_NOITE],
  ])('%s: o cliente paga por inteiro o que comprou', async (nome, ditoEm, comprou, emJaneiro, doQueFica) => {
    // Stripping everything but plain letters, digits and underscores turns the title into a valid
    // id, such as "ficaodanoite", and keeps the cases apart in the shared database.
    const id = nome.replaceAll(/\W/g, '')
    const deles = (quem: string) => `${id}-${quem}`
    em('2026-12-01')
    await gravar(`contratos/${id}`, { clienteId: 'escola', status: 'Ativo', vigenciaInicio: '2026-02-01' })
    await gravar(`postos/${id}`, { nome: 'Escola', clienteId: 'escola', contratoId: id, previstos: comprou })
    for (const quem of ['ana', 'bia', 'caio', 'davi']) {
      const ficha = { nome: quem, cargo: 'Vigilante', status: 'Ativo', vinculo: 'CLT - Prazo Indeterminado' }
      await gravar(`funcionarios/${deles(quem)}`, { ...ficha, admissao: '2025-02-03' })
      const jornada = { tipoJornada: '5x2', ...(quem === 'ana' ? doQueFica : DE_DIA) }
      await gravar(`escalas/${deles(quem)}`, { funcionarioId: deles(quem), postoId: id, status: 'Ativo', ...jornada })
      // The holidays run to 30 January, and the 31st is a Sunday, a day off in a 5x2 week, so the
      // three leave no working day of the month uncovered by them.
      const ferias = { funcionarioId: deles(quem), inicio: '2027-01-01', fim: '2027-01-30', diasGozados: 30 }
      if (quem !== 'ana') await gravar(`ferias/${deles(quem)}`, ferias)
    }
    for (const dia of diasDoMes('2027-01')) {
      // The offset fixes the punch to Brazilian time. A 22:00 entry on the 4th is stored as 01:00
      // UTC on the 5th, and must still count for the 4th.
      const data = new Date(`${dia}T${doQueFica.horaEntrada}:00-03:00`).toISOString()
      await gravar(`pontos/${id}-${dia}`, { funcionarioId: deles('ana'), postoId: id, tipo: 'Entrada', data })
    }
    const puxar = async (previstos: LinhaPrevista[], valeDesde: Dia) => {
      // The posto is read again on each call, so the February change starts from what the January
      // one left instead of overwriting it.
      const [posto] = (await ler<Posto>('postos')).filter(um => um.id === id)
      await gravarReparticao({ id, numero: id, clienteId: 'escola' }, posto!, previstos, [], valeDesde)
    }
    em(ditoEm)
    await puxar(emJaneiro, '2027-01-01')
    em('2027-02-03')
    await puxar(comprou, '2027-02-01')

    const pedido = { contratoId: id, competencia: '2027-01', postos: [{ postoId: id }] }
    const { comparacao } = await apurarNoServidor(pedido as Medicao)
    // January 2027 has 21 days from Monday to Friday, and leaving out the holiday on the 1st gives
    // 20 shifts for one guard. Entries exist for all 31 days, but the extra ones must not raise
    // the cover.
    expect(comparacao).toMatchObject([{ turnosPrevistos: 20, turnosCobertos: 20 }])

    const registros = {
      postos: (await ler<Posto>('postos')).filter(um => um.id === id),
      escalas: await ler<Lotacao>('escalas'),
      funcionarios: await ler<Funcionario>('funcionarios'),
      ferias: await ler<Ferias>('ferias'),
      ocorrencias: [],
      config: { feriadosExtras: [], feriadosLocais: [], localPadrao: null },
    }
    // All three dates are Tuesdays, so the expected numbers change with the period and not with
    // the weekday.
    const quadro = criarQuadro({ ...registros, dias: ['2026-12-15', '2027-01-12', '2027-02-02'] })
    const [escola] = quadro(comOsTurnos(SEM_TURNOS, []))
    // Four guards, one, then four, with no vacancy. If January still expected four, the three on
    // holiday would leave places open.
    expect(escola!.celulas.map(({ totalPrevisto, vagos }) => [totalPrevisto, vagos])).toEqual([
      [4, 0],
      [1, 0],
      [4, 0],
    ])
  })
})
