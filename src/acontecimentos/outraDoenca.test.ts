/*
 * Checks that five employees with the same November sick leave end up costing the company the
 * same, whenever the illness is declared to be a different one. Absences and the passage to the
 * INSS are recorded first, then the corrections run on their own dates, one before the payroll
 * closes and three after. What the closed payroll paid plus the differences still proposed must
 * reach one total per person. The notices for the closed month and the leave reported to the
 * government are checked alongside it.
 */
import { expect, test } from 'vitest'
import { afastamentosParaOInss, lancamentoDaPassagem } from '@/afastamentos/afastamentosParaOInss'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO, type Lancamento } from '@/afastamentos/ausencias/lancamento'
import { correcaoDe, corrigirAtestado } from '@/afastamentos/saude/atestados/acoesDoAtestado'
import { agruparAtestados } from '@/afastamentos/saude/atestados/grupoDeAtestado'
import type { DetalheDaOcorrencia, Ocorrencia } from '@/afastamentos/tipos'
import { juntarAusenciaEDetalhe, mudarDiasDeAusencia } from '@/data/gravacao/ausencias'
import type { EscalaZerada } from '@/escalas/tipos'
import { lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { fichaPronta } from '@/esocial/admissao/paraTestes'
import { afastamentosDaPessoa } from '@/esocial/afastamentos/afastamentosDaPessoa'
import type { RecadoDoMesFechado } from '@/folha/diferencas/tipos'
import { abrirCasa } from './paraTestes'

/*
 * Dez dias de cama em outubro e vinte e cinco em novembro. O papel parecia ser da mesma doença, e o resto passou ao INSS; era outra, e
 * os quinze primeiros dias são da empresa. Dito logo, ou corrigido depois, ela recebe o mesmo.
 */

const { em, gravar, ler, folha, fecharFolha, diferencas, servidor } = await abrirCasa('2026-10-01', 'RH')

const ausenciasDe = async (pessoa: string) =>
  juntarAusenciaEDetalhe(
    await ler<Ocorrencia>('ocorrencias'),
    await ler<DetalheDaOcorrencia>('ocorrencias_detalhe'),
  ).filter(({ funcionarioId }) => funcionarioId === pessoa)
/**
 * Compares ISO dates as text: '2026-11-02' sorts after its own prefix '2026-11', and October sorts
 * before it. There is no upper bound, so a December absence would pass too.
 */
const deNovembro = async (pessoa: string) => (await ausenciasDe(pessoa)).filter(({ data }) => data > '2026-11')
const periodosDe = async (pessoa: string) =>
  (await ler<EscalaZerada>('escalas_zeradas')).filter(({ funcionarioId }) => funcionarioId === pessoa)

/**
 * Corrects through the certificate list: the November days are grouped back into one certificate
 * and its current values are resubmitted with a single field changed. This form carries the answer
 * as the text 'false', whereas pelaFicha passes a boolean.
 */
async function pelaLista(pessoa: string) {
  const dias = await deNovembro(pessoa)
  const aberto = { atestado: agruparAtestados(dias)[0]!, dias, quemPaga: null, leSaude: true, saude: undefined }
  await corrigirAtestado(aberto, { ...correcaoDe(aberto), mesmaDoenca: 'false' })
}
const pelaFicha = async (pessoa: string) => mudarDiasDeAusencia(await deNovembro(pessoa), { mesmaDoenca: false })

/**
 * A case without em and corrigir is never corrected. The literal types kept by as const let the
 * loops below test for the optional fields with in. In the last case 5 to 19 October makes fifteen
 * days, which uses up the company's share before November starts.
 */
const CASOS = {
  'dito ao registrar': { pessoa: 'ana', disse: 'nao' },
  'corrigido antes de pagar': { pessoa: 'bia', disse: 'sim', em: '2026-11-28', corrigir: pelaFicha },
  'corrigido na ficha, depois de pago': { pessoa: 'cida', disse: 'sim', em: '2026-12-10', corrigir: pelaFicha },
  'corrigido na lista, depois de pago': { pessoa: 'duda', disse: 'sim', em: '2026-12-10', corrigir: pelaLista },
  'corrigido, e tinha passado inteiro ao INSS': {
    pessoa: 'elsa',
    disse: 'sim',
    em: '2026-12-10',
    corrigir: pelaFicha,
    ateOutubro: '2026-10-19',
  },
} as const

test('a doença que afinal era outra custa o mesmo, dita quando for', async () => {
  await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
  for (const { pessoa, disse, ...caso } of Object.values(CASOS)) {
    const ficha = { nome: pessoa, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 }
    await gravar(`funcionarios/${pessoa}`, { ...ficha, admissao: '2025-07-01', pontoDesde: '2026-12-01' })
    em('2026-11-10')
    // The group id joins person and first day, so the October and November leaves stay two
    // separate certificates.
    const lancar = (de: string, ate: string, mesmaDoenca: Lancamento['mesmaDoenca']) =>
      gravarDias(
        diasDoLancamento(
          { ...LANCAMENTO_EM_BRANCO, motivo: 'atestado', de, ate, mesmaDoenca },
          { funcionarioId: pessoa, grupoId: `${pessoa}-${de}` },
        ),
      )
    await lancar('2026-10-05', 'ateOutubro' in caso ? caso.ateOutubro : '2026-10-14', '')
    await lancar('2026-11-02', '2026-11-26', disse)
    // The passage is worked out from the answer given at registration, so for those who said 'sim'
    // a period starting too early is stored, and the later correction has to deal with it.
    const [passagem] = afastamentosParaOInss({ ausencias: await ausenciasDe(pessoa), periodos: [] })
    await lancarEscalaZerada(lancamentoDaPassagem(passagem!, '2026-11-27', pessoa)[0], async () => true)
  }
  // Runs the corrections dated exactly on the given day, then waits for the triggers they set off,
  // so that the next step reads settled data.
  const corrigirAte = async (dia: string) => {
    em(dia)
    for (const caso of Object.values(CASOS)) if ('em' in caso && caso.em === dia) await caso.corrigir(caso.pessoa)
    await servidor.gatilhos.esperar()
  }
  await corrigirAte('2026-11-28')
  em('2026-12-02')
  const fechamento = await fecharFolha('2026-11', 'e1', '2026-12-04')
  // Read before the December corrections, so these are the amounts of the payroll as it was
  // closed.
  const pagos = new Map((await folha('2026-11', 'e1')).pessoas.map(({ func, r }) => [func.id, r.salarioBase]))
  await corrigirAte('2026-12-10')

  const porAcertar = new Map((await diferencas('2026-11', fechamento)).map(d => [d.funcionarioId, d.propostas]))
  const recados = (await ler<RecadoDoMesFechado>('recados_do_mes_fechado')).map(({ id }) => id)
  for (const [caso, { pessoa }] of Object.entries(CASOS)) {
    // The lookup has no fallback: everyone must appear among the differences, even with nothing to
    // settle, in which case the sum starts and stays at 0.
    const falta = porAcertar.get(pessoa)!.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
    const registros = { daPessoa: await ausenciasDe(pessoa), inss: await periodosDe(pessoa), empresaId: 'e1' }
    const noGoverno = afastamentosDaPessoa({ ...registros, ficha: fichaPronta() }).map(({ entrada }) => entrada.inicio)
    // A salary of 3,000.00 over 30 days is 100.00 a day. The company owes 1 November, the fifteen
    // days from 2 to 16 and then 27 to 30, which is 20 days or 2,000.00. A notice must exist
    // exactly where money is still missing, and the case name comes first so that a failure tells
    // which one broke.
    expect([caso, pagos.get(pessoa)! + falta, recados.includes(`2026-11__${pessoa}`), noGoverno]).toEqual([
      caso,
      2000_00,
      falta > 0,
      [{ dtIniAfast: '2026-11-02', codMotAfast: '03' }],
    ])
  }
})
