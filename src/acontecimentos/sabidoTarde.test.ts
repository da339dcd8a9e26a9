/*
 * Pays a payroll, lets a late fact arrive, and checks that the corrections bring the person to the
 * right money without paying or charging twice. The helper abrir prepares a house with a single
 * employee, ana, and adds shortcuts to close a month, read a net amount and record an absence. The
 * tests then work through mesPago, which lists what must be looked at again, corrects without
 * reopening, or reopens for one person. Because the shortcuts move the simulated date, the order
 * of the steps is part of each scenario.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, onTestFinished, test } from 'vitest'
import { calcularPeriodoDeFerias } from '@/afastamentos/ferias/calcularPeriodoDeFerias'
import { apurarDeTeste } from '@/afastamentos/rescisao/servidor/paraTestes'
import type { Ferias } from '@/afastamentos/tipos'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { type Dia, diaDaSemana, diasDoMes, type Mes, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { mudarFechamento } from '@/folha/fechamento/usePedidoDoFechamento'
import { valoresCongeladosDasFerias } from '@/folha/ferias/recibo'
import { abrirCasa, mesPago } from './paraTestes'

/* O que só se soube depois de paga a folha: quem o viveu acaba com o dinheiro que teria se se soubesse a tempo. */

const [MAIO, JUNHO, JULHO, AGOSTO] = ['2026-05', '2026-06', '2026-07', '2026-08'] as const
const adiantar =
  noServidor<typeof import('@/folha/adiantamento/servidor/gravarAdiantamento.funcao')>('gravarAdiantamento')

type MesPago = ReturnType<typeof mesPago>

/**
 * The house is tied to onTestFinished, so each test gets its own and they share no records. Fields
 * in ficha override the defaults written here.
 */
async function abrir(comeca: Dia, ficha: object) {
  const casa = await abrirCasa(comeca, 'Admin', undefined, onTestFinished)
  await casa.gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
  await casa.gravar('funcionarios/ana', {
    ...{ nome: 'ana', status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', admissao: '2024-01-10' },
    ...{ pontoDesde: '2027-06-01', ...ficha },
  })
  return {
    ...casa,
    /** Uns dias antes de se pagar. */
    async fechar(mes: Mes) {
      // May, for example, is paid on 2026-06-05 and closed on 2026-06-03. The clock stays at the
      // closing date afterwards, so a test that needs a later day must set it.
      const pagaEm = `${proximaCompetencia(mes)}-05`
      casa.em(somarDias(pagaEm, -2))
      await casa.fecharFolha(mes, 'e1', pagaEm)
    },
    liquidoEm: async (mes: Mes) => (await casa.folha(mes, 'e1')).pessoas[0]!.r.liquido,
    // The date serves as the record's id, so a day has at most one absence and can later be
    // deleted by its date.
    faltar: (data: Dia) => casa.gravar(`ocorrencias/${data}`, { funcionarioId: 'ana', data, status: 'Falta' }),
  }
}

// The raise from 3000.00 to 3300.00 is worth 300.00 a month, or 400.00 with the vacation third.
// Leave from 8 June to 7 July with a limit of 25 June has twelve days past it: 400.00 × 12 / 30 =
// 160.00. With twenty days taken and ten sold, the same 400.00 splits into 266.67 and 133.33.
test.each([
  ['todas em dobro', 30, 0, '2025-12-31', [['dobraAnterior', 400_00]]],
  ['doze dias em dobro', 30, 0, '2026-06-25', [['dobraAnterior', 160_00]]],
  [
    'vinte em dobro, e dez vendidos',
    20,
    10,
    '2025-12-31',
    [
      ['abonoAnterior', 133_33],
      ['dobraAnterior', 266_67],
    ],
  ],
] as const)(
  'o aumento que veio depois de pagas as férias vencidas deve-se também pela dobra: %s',
  async (_, diasGozados, diasAbono, concessivoAte, devido) => {
    const casa = await abrir('2026-06-05', { salarioCentavos: 3000_00 })
    // The first day counts, hence the minus one: thirty days from 8 June end on 7 July.
    const marcadas = {
      ...{ id: 'f', funcionarioId: 'ana', inicio: '2026-06-08', fim: somarDias('2026-06-08', diasGozados - 1) },
      ...{ diasGozados, diasAbono, adiantar13: false, concessivoAte },
      ...{ aquisitivoDe: '2024-01-10', aquisitivoAte: '2025-01-09' },
    } as Ferias
    const ficha = (await casa.ler<Funcionario>('funcionarios'))[0]!
    // Calculated and frozen at the old salary, before the raise is written; reversing the order
    // would leave no difference to claim.
    const { recibo, remuneracaoBaseCentavos } = calcularPeriodoDeFerias(
      { ferias: marcadas, ficha, parametros: PARAMETROS_DO_DP_PADRAO, pagamento: hoje() },
      fonteDaBase(),
    )
    const valores = valoresCongeladosDasFerias(recibo, remuneracaoBaseCentavos, 0)
    await casa.gravar('ferias/f', { ...marcadas, status: 'Paga', pagoEm: hoje(), valores })
    casa.em('2026-06-18')
    const salarios = { antes: { salarioCentavos: 3000_00 }, muda: { salarioCentavos: 3300_00 } }
    // Recorded on 18 June but effective from 1 May, so it reaches back over vacations that were
    // already paid.
    const aumento = {
      aPartirDe: hoje(),
      dtEf: '2026-05-01',
      motivo: 'dissidio',
      em: `${hoje()}T12:00:00Z`,
      ...salarios,
    }
    await casa.gravar('funcionarios/ana', { salarioCentavos: 3300_00, vigenciasContratuais: [aumento] })

    // Se ela saísse no próprio mês, já nenhuma folha o pagava: diz-se no acerto.
    const { pelasFeriasCentavos } = await apurarDeTeste(casa.banco, 'ana', '2026-06-29')
    expect(pelasFeriasCentavos).toBe(somaDe<readonly [string, number]>(devido, ([, centavos]) => centavos))

    await casa.fechar(JUNHO)
    const junho = mesPago(casa, JUNHO)
    expect(await junho.aRever(JULHO)).toEqual(['ana'])
    expect(await junho.corrigirSemReabrir()).toEqual(devido.map(proposta => ['ana', ...proposta]))
    // A second run proposes nothing, so the same difference cannot be posted twice.
    expect(await junho.corrigirSemReabrir()).toEqual([])
    await casa.fechar(JULHO)
    // The leave may straddle June and July, so the difference for the days taken is summed over
    // both payrolls. Twenty days give 400.00 × 20 / 30, rounded to 266.67.
    const linhas = await Promise.all([JUNHO, JULHO].map(async mes => (await mesPago(casa, mes).lerPaga()).linhas[0]!.r))
    const pelosGozados = somaDe(linhas, ({ diferencaDeFerias }) => diferencaDeFerias)
    expect(pelosGozados).toBe(Math.round((400_00 * diasGozados) / 30))
  },
)

test('o adiantamento que não coube num mês de faltas não se desconta outra vez se as faltas eram engano', async () => {
  const casa = await abrir('2026-06-20', { salarioCentavos: 3400_00, adiantamentoQuinzenalPct: 40 })
  // The advance is 40% of 3400.00, which is the 1360.00 confirmed here. It must be recorded before
  // the month closes.
  const adiantarEm = (competencia: Mes) => {
    casa.em(`${competencia}-20`)
    const pedido = { competencia, empresaId: 'e1', dataPagamento: hoje(), totalVistoCentavos: 1360_00 }
    return adiantar({ acao: 'fechar', ...pedido })
  }
  const [junho, julho] = [JUNHO, JULHO].map(mes => mesPago(casa, mes)) as [MesPago, MesPago]
  await adiantarEm(JUNHO)
  await casa.fechar(JUNHO)

  casa.em('2026-07-09')
  const uteis = diasDoMes(JUNHO).filter(dia => diaDaSemana(dia) % 6)
  // Absences on every weekday of June wipe out the month, after its advance and its payroll have
  // both been paid.
  for (const dia of uteis) await casa.faltar(dia)
  await junho.reabrirEFecharSo('ana')
  // What June paid at closing now counts as received in excess, and July's payroll takes it in
  // when it closes below.
  expect(await junho.corrigirSemReabrir()).toEqual([['ana', 'recebidoAMaisAnterior', 1743_40]])
  await adiantarEm(JULHO)
  await casa.fechar(JULHO)

  casa.em('2026-08-09')
  // The absences turn out to be a mistake, so June goes back to what it was and the 1743.40 has to
  // be returned.
  for (const dia of uteis) await casa.banco.apagar(`${casa.raiz}/ocorrencias/${dia}`)
  await junho.reabrirEFecharSo('ana')
  expect(await junho.corrigirSemReabrir()).toEqual([['ana', 'estornoRecebidoAMaisAnterior', 1743_40]])
  expect(await julho.aRever(AGOSTO)).toEqual(['ana'])
  // The proposal carries zero because no amount can be posted from here: July holds a discount
  // brought over from June that only reopening her July can settle.
  expect(await julho.corrigirSemReabrir()).toEqual([
    ['ana', 'Desconto do mês anterior — para o acertar, reabra só esta pessoa', 0],
  ])
  await julho.reabrirEFecharSo('ana')
  expect(await julho.aRever(AGOSTO)).toEqual([])
  await adiantarEm(AGOSTO)
  // Exactly twice 1743.40: the returned amount plus an equal sum for August itself. Charging
  // June's advance again would make it smaller.
  expect(await casa.liquidoEm(AGOSTO)).toBe(3486_80)
})

test('a quem já se devolveu o vale de um mês, o desconto que dele faltou diz como se acerta, reabra-se o que se reabrir', async () => {
  // Two trips at 3.00 make 6.00 a day, the amount returned further down for the single absence on
  // 12 May.
  const trechos = [{ id: 't', descricao: '', tarifaCentavos: 3_00, viagensDia: 2 }]
  const casa = await abrir('2026-05-04', { salarioCentavos: 3000_00, usaVT: true, valeTransporte: { trechos } })
  await casa.gravar('postos/p', { nome: 'Portaria' })
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  await casa.gravar('escalas/ana', { funcionarioId: 'ana', postoId: 'p', status: 'Ativo', ...jornada })
  await casa.fechar(MAIO)
  casa.em('2026-06-10')
  await casa.faltar('2026-05-12')
  const maio = mesPago(casa, MAIO)
  expect(await maio.corrigirSemReabrir()).toContainEqual(['ana', 'estornoDescontoAnterior', 6_00])
  // Closing June puts the refund into a payroll, and from then on May can no longer be redone for
  // her alone.
  await casa.fechar(JUNHO)

  casa.em('2026-07-10')
  const { id } = await maio.lerPaga()
  const reabrirSoEla = () => maio.reabrirEFecharSo('ana')
  const aMao = 'o que lá só se mostra, lance-o à mão num mês aberto.'
  await expect(reabrirSoEla()).rejects.toThrow(`Acerte o que falta em "Corrigir sem reabrir"; ${aMao}`)
  // Reopening the whole month is still accepted; the obstacle appears when it is closed again with
  // her in it.
  await mudarFechamento({ id, acao: 'reabrir', motivo: 'faltou um desconto' })
  await casa.gravar('lancamentos_previa/esquecido', {
    ...{ competencia: MAIO, empresaId: 'e1', funcionarioId: 'ana', funcionarioNome: 'ana', situacao: 'ativo' },
    ...{ origem: 'avulso', natureza: 'descontoAvulso', valorCentavos: 187_00, descricao: 'Uniforme', referencia: null },
  })
  // Leaving escolhidos undefined closes May for everybody, while an empty list closes it with
  // nobody recalculated. The payment date repeats the one from the first closing.
  const fecharDeNovo = (escolhidos?: string[]) => casa.fecharFolha(MAIO, 'e1', '2026-06-05', [], '', escolhidos)
  await expect(fecharDeNovo()).rejects.toThrow('já foi devolvido. Use "Só as pessoas marcadas" sem ela')
  await fecharDeNovo([])
  // The forgotten 187.00 is shown with an instruction to enter it by hand, since the transport
  // discount for that month has already been given back.
  expect(await maio.corrigirSemReabrir()).toEqual([
    [
      'ana',
      expect.stringMatching(/^Lançamento "Desconto avulso".* — o desconto deste mês já se devolveu, .*à mão/),
      187_00,
    ],
  ])
  await expect(reabrirSoEla()).rejects.toThrow(aMao)
})
