/*
 * Seven employees get the same three sickness certificates and the same hand-over to INSS,
 * November's payroll is closed, and then each history is altered in its own way, six to change
 * what is owed and one not to. The test compares, per person, the sum of the differences proposed
 * for November and whether a notice about the closed month was written. All seven share one house
 * whose clock is moved by `em`, so the order matters: record, close, correct, compare.
 */
import { expect, test } from 'vitest'
import { afastamentosParaOInss, lancamentoDaPassagem } from '@/afastamentos/afastamentosParaOInss'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO, type Lancamento } from '@/afastamentos/ausencias/lancamento'
import {
  type AtestadoAberto,
  cancelarAtestado,
  correcaoDe,
  corrigirAtestado,
  recusarAtestado,
} from '@/afastamentos/saude/atestados/acoesDoAtestado'
import { agruparAtestados } from '@/afastamentos/saude/atestados/grupoDeAtestado'
import type { DetalheDaOcorrencia, Ocorrencia } from '@/afastamentos/tipos'
import { juntarAusenciaEDetalhe, mudarDiasDeAusencia } from '@/data/gravacao/ausencias'
import { lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import type { RecadoDoMesFechado } from '@/folha/diferencas/tipos'
import { abrirCasa } from './paraTestes'

/*
 * Oito dias de cama em agosto, cinco em setembro e vinte e cinco em novembro, tudo da mesma doença: em novembro a empresa só deve dois.
 * Pago o mês, corrige-se um atestado: o que ela passa a dever diz-se em novembro, ainda que ninguém tenha mexido nele.
 */

const { em, gravar, ler, fecharFolha, diferencas, servidor } = await abrirCasa('2026-08-01', 'RH')

const ausenciasDe = async (pessoa: string) =>
  juntarAusenciaEDetalhe(
    await ler<Ocorrencia>('ocorrencias'),
    await ler<DetalheDaOcorrencia>('ocorrencias_detalhe'),
  ).filter(({ funcionarioId }) => funcionarioId === pessoa)

/**
 * Curried so that it fits the table: correcaoDe supplies the certificate's present answers and
 * only mesmaDoenca is replaced. Here the answer is text, 'false' for no and '' for unanswered,
 * while mudarDiasDeAusencia takes a boolean.
 */
const responder = (mesmaDoenca: string) => (aberto: AtestadoAberto) =>
  corrigirAtestado(aberto, { ...correcaoDe(aberto), mesmaDoenca })

/**
 * The month picks out the certificate to open, which works because each person has just one per
 * month; aMais is in centavos.
 */
type Caso = [nome: string, mes: string, corrigir: (aberto: AtestadoAberto) => Promise<unknown>, aMais: number]

/**
 * A day is worth 100_00, 3000_00 over 30. Without August's eight days the company owes ten in
 * November instead of two, 800_00 more. Calling September another illness gives the same, since
 * November still joins September's five. Cancelling September costs thirteen days, 1300_00,
 * because August then stops counting towards November as well; November losing its own link comes
 * to the same sum.
 */
const CASOS: Record<string, Caso> = {
  ana: ['cancelado o primeiro', '2026-08', aberto => cancelarAtestado(aberto, 'engano'), 800_00],
  bia: ['cancelado o do meio', '2026-09', aberto => cancelarAtestado(aberto, 'engano'), 1300_00],
  cida: [
    'recusado o primeiro',
    '2026-08',
    aberto => recusarAtestado(aberto, { uid: 'dp', nome: 'DP' }, 'é de outra pessoa'),
    800_00,
  ],
  duda: ['o do meio era de outra doença, dito na lista', '2026-09', responder('false'), 800_00],
  elsa: [
    'o do meio era de outra doença, dito na ficha',
    '2026-09',
    ({ dias }) => mudarDiasDeAusencia(dias!, { mesmaDoenca: false }),
    800_00,
  ],
  flor: ['do último, que passou ao INSS, já não se sabe', '2026-11', responder(''), 1300_00],
  gina: ['só se corrigiu a observação', '2026-08', a => corrigirAtestado(a, { ...correcaoDe(a), observacao: 'x' }), 0],
}

test('o atestado corrigido muda o que se deve do que veio depois dele, e o mês já pago di-lo', async () => {
  await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
  em('2026-11-10')
  for (const pessoa of Object.keys(CASOS)) {
    const ficha = { nome: pessoa, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 }
    await gravar(`funcionarios/${pessoa}`, { ...ficha, admissao: '2025-07-01', pontoDesde: '2026-12-01' })
    const lancar = (de: string, ate: string, mesmaDoenca: Lancamento['mesmaDoenca']) =>
      gravarDias(
        diasDoLancamento(
          { ...LANCAMENTO_EM_BRANCO, motivo: 'atestado', de, ate, mesmaDoenca },
          { funcionarioId: pessoa, grupoId: `${pessoa}-${de}` },
        ),
      )
    await lancar('2026-08-20', '2026-08-27', '')
    await lancar('2026-09-20', '2026-09-24', 'sim')
    await lancar('2026-11-02', '2026-11-26', 'sim')
    const [passagem] = afastamentosParaOInss({ ausencias: await ausenciasDe(pessoa), periodos: [] })
    await lancarEscalaZerada(lancamentoDaPassagem(passagem!, '2026-11-27', pessoa)[0], async () => true)
  }
  // The triggers have to settle first, or the payroll could be closed before their writes are in.
  await servidor.gatilhos.esperar()
  em('2026-12-02')
  const fechamento = await fecharFolha('2026-11', 'e1', '2026-12-04')

  em('2026-12-10')
  for (const [pessoa, [, mes, corrigir]] of Object.entries(CASOS)) {
    // Read again after the closing, and cut to one month so that the group at [0] is the
    // certificate meant.
    const dias = (await ausenciasDe(pessoa)).filter(({ data }) => data.startsWith(mes))
    await corrigir({ atestado: agruparAtestados(dias)[0]!, dias, quemPaga: null, leSaude: true, saude: undefined })
  }
  await servidor.gatilhos.esperar()

  const recados = (await ler<RecadoDoMesFechado>('recados_do_mes_fechado')).map(({ id }) => id)
  const porAcertar = (await diferencas('2026-11', fechamento)).map(({ funcionarioId, propostas }) => [
    CASOS[funcionarioId]![0],
    propostas.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
    recados.includes(`2026-11__${funcionarioId}`),
  ])
  // Order counts in this comparison, so diferencas has to list people as CASOS does, and gina must
  // be there too, with zero to settle and no notice.
  expect(porAcertar).toEqual(Object.values(CASOS).map(([nome, , , aMais]) => [nome, aMais, aMais > 0]))
})
