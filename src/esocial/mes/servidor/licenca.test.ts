/*
 * Enters maternity leaves through the real entry function on a test server and checks what they
 * change in payroll, transport vouchers and closed months. One server and one database serve all
 * the tests, so each keeps to its own company and person. The usual path is to seed records, sign
 * in as RH, enter the leave, wait for the triggers and calculate the month again. Several tests
 * calculate before and after, so that the difference can only come from the leave.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { comprasDoMes } from '@/beneficios/pedidos/compraDaPessoa'
import { lerBaseDoPedido } from '@/beneficios/pedidos/servidor/lerBaseDoPedido'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { type AcaoDaEscalaZerada, lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { calcularMes } from '@/folha/calculo/calcularMes'
import { resultadoDeTeste } from '@/folha/calculo/paraTestes'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { diferencasDaLinha } from '@/folha/diferencas/mudancasDepoisDoPagamento'
import { type LinhaAFechar, montarFolhaFechada } from '@/folha/fechamento/montarFolhaFechada'
import { linhaAFechar, planoDoFechamento } from '@/folha/fechamento/planoDoFechamento'
import { FOLHA_COM_LINHAS, idDaFolhaFechada } from '@/folha/folhaFechada'
import { checkupDoMes } from '@/folha/previa/checkupDoMes'
import { ligarAmbiente } from '@/sessao/ambiente'
import { linhaDaConferencia, somarLinhasDaConferencia } from '../totaisDoMes'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
ligarAmbiente(AMBIENTE_DE_TESTE)

/**
 * Seeds without firing triggers, so that only the actions under test set them off.
 */
const gravar = (caminho: string, dados: object) => banco.semGatilhos().gravar(`${RAIZ}/${caminho}`, dados)
/**
 * Waits for the triggers even when the entry is refused, so that no late write reaches the next
 * step. mesPago is the answer given when the entry asks whether the month was already paid.
 */
const lancar = (acao: AcaoDaEscalaZerada, mesPago = false) =>
  lancarEscalaZerada(acao, async () => mesPago).finally(() => servidor.gatilhos.esperar())
/**
 * From 10 August to 7 December there are exactly 120 days, both ends included: 22 + 30 + 31 + 30 +
 * 7. The period created is later addressed as the batch id and the person's id, as in l1_ana.
 */
const zerar = (id: string, loteId: string, pedido: object = {}): AcaoDaEscalaZerada => ({
  acao: 'zerar',
  loteId,
  funcionarioIds: [id],
  pedido: { inicio: '2026-08-10', fim: '2026-12-07', motivo: 'maternidade', ...pedido },
})
const admitir = async (empresaId: string, id: string, ficha: object) => {
  await gravar(`empresas/${empresaId}`, { nome: empresaId, cnpj: '11222333000181' })
  await gravar(`funcionarios/${id}`, { nome: id, status: 'Ativo', empresaId, admissao: '2024-01-10', ...ficha })
}
/**
 * Today is fixed at 2026-12-20, so the results do not depend on the day the tests run.
 */
const folhaDe = (competencia: string, empresaId: string) =>
  lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia, empresaId, hoje: '2026-12-20' })

async function guardarFolha(competencia: string, empresaId: string, linhas: readonly LinhaAFechar[]) {
  const folha = montarFolhaFechada({
    competencia,
    empresaId,
    fechadaPor: 'Rosa',
    fechadaEm: '2026-08-05T12:00:00Z',
    linhas,
  })
  const id = idDaFolhaFechada(competencia, empresaId)
  await banco.transacao(t => gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, id, folha))
  await servidor.gatilhos.esperar()
}

/**
 * Reads the first person and the first purchase, which works because ana is alone in company e1.
 */
async function mesDe(competencia: string) {
  const base = await lerBaseDoPedido(banco, AMBIENTE_DE_TESTE, competencia)
  const { pessoas } = await calcularMes(await folhaDe(competencia, 'e1'))
  const [compra] = comprasDoMes(base, competencia, 'VT')
  const guia = somarLinhasDaConferencia(pessoas.map(({ func, r }) => linhaDaConferencia({ funcionarioId: func.id, r })))
  return {
    salario: pessoas[0]?.r.salarioBase,
    voltaNaGuia: guia.salarioMaternidade,
    descontoDoVale: pessoas[0]?.r.descontoVT,
    vales: compra?.dias,
  }
}

test('quem não tem posto também sai de licença: os dias voltam na guia, e não se lhe compra vale', async () => {
  await gravar('config/dp', { perfis: [{ id: 'casa', nome: 'Escritório', diasMes: 22, vtValorDiaCentavos: 10_00 }] })
  await admitir('e1', 'ana', { salarioCentavos: 3000_00, usaVT: true, perfilBeneficioId: 'casa' })
  // The voucher discount is 6% of 3000.00, which is 180.00. It stays below the cost of the
  // vouchers, 22 days at 10.00, or 220.00.
  const semLicenca = { salario: 3000_00, voltaNaGuia: 0, descontoDoVale: 180_00, vales: 22 }
  expect(await mesDe('2026-09')).toEqual(semLicenca)

  await entrarNoTeste(servidor, 'RH')
  expect(await lancar(zerar('ana', 'l1'))).toMatchObject({ entraram: 1, pulados: [] })
  // September lies wholly inside the leave, so the full salary returns in the guide and nothing is
  // left to discount or buy.
  expect(await mesDe('2026-09')).toEqual({ ...semLicenca, voltaNaGuia: 3000_00, descontoDoVale: 0, vales: 0 })

  await lancar({ acao: 'cancelar', periodoId: 'l1_ana', motivo: 'pessoa errada' })
  expect(await mesDe('2026-09')).toEqual(semLicenca)
})

test('quem se tirou do posto antes de se digitar a licença não fica com faltas nela, nem perde a periculosidade', async () => {
  await admitir('e4', 'gil', { salarioCentavos: 3000_00, criadoEm: '2024-01-10T12:00:00Z' })
  await gravar('postos/banco', { nome: 'Banco' })
  await gravar('postos_risco/banco', { adicionalPericulosidade: true })
  const noBanco = { funcionarioId: 'gil', postoId: 'banco', tipoJornada: '5x2', criadoEm: '2024-01-10T12:00:00Z' }
  await gravar('escalas/gil', {
    ...noBanco,
    status: 'Inativo',
    alteracaoDaEscala: { em: '2026-08-15T12:00:00Z' },
  })
  await gravar('ocorrencias_do_ponto/f1', { funcionarioId: 'gil', data: '2026-09-01', status: 'Falta' })
  const meses = () =>
    Promise.all(
      ['2026-08', '2026-09'].map(async mes => {
        const [pessoa] = (await calcularMes(await folhaDe(mes, 'e4'))).pessoas
        return [pessoa?.apuracao.diasDeFalta.filter(dia => dia >= '2026-08-10').length, pessoa?.r.periculosidade]
      }),
    )
  // The five August absences are the weekdays from 10 to 14, before the schedule was deactivated
  // on the 15th. September has only the recorded absence, and no hazard pay because gil is off the
  // post by then. The 900.00 is 30% of 3000.00.
  expect(await meses()).toEqual([
    [5, 900_00],
    [1, 0],
  ])
  await entrarNoTeste(servidor, 'RH')
  await lancar(zerar('gil', 'l5'))
  // With the leave starting on the 10th, while he was still on the post, the absences inside it
  // disappear and the hazard pay lasts through September.
  expect(await meses()).toEqual([
    [0, 900_00],
    [0, 900_00],
  ])
})

test('a licença de quem trabalha de noite paga a média do que ganhava, feche a folha de antes quando fechar', async () => {
  await entrarNoTeste(servidor, 'RH')
  await admitir('e2', 'bia', { salarioCentavos: 2000_00 })
  // These three amounts add up to 484.48, the monthly average that the leave has to pay on top of
  // the 2000.00 salary.
  const r = resultadoDeTeste({ adicionalNoturno: 232_73, horaExtra: 218_18, dsrHoraExtra: 33_57 })
  const linha = { funcionarioId: 'bia', funcionarioNome: 'Bia', postoNome: '', faltas: 0, r }
  const fechar = (mes: string, deste = linha) => guardarFolha(mes, 'e2', [deste])
  const licenca = async (mes: string) => {
    const contexto = await folhaDe(mes, 'e2')
    const calculado = await calcularMes(contexto)
    const { proventos, inss, liquido, maternidade } = calculado.pessoas[0]!.r
    const { achados } = await checkupDoMes(contexto, calculado)
    const ressalva = achados.find(({ chave }) => chave === 'media-da-licenca')?.casos
    return { proventos, inss, liquido, voltaNaGuia: maternidade?.centavos, ressalva }
  }

  for (const mes of ['2026-01', '2026-02', '2026-03', '2026-04', '2026-05', '2026-06']) await fechar(mes)
  await lancar(zerar('bia', 'l2'))
  const setembro = { proventos: 2484_48, inss: 199_29, liquido: 2285_19, voltaNaGuia: 2484_48 }
  // July is still open, so only February to June count among the six months before August, hence
  // the note of 5 months. Closing July with the same amounts removes the note and leaves the
  // values alone.
  expect(await licenca('2026-09')).toEqual({ ...setembro, ressalva: ['bia (5 meses)'] })
  await fechar('2026-07')
  expect(await licenca('2026-09')).toEqual(setembro)
  // August is split at the 10th: 9/30 of 2000.00 gives 600.00 for the days worked, and 21/30 of
  // 2484.48 gives 1739.14 for the leave. Only the second part returns in the guide.
  expect(await licenca('2026-08')).toMatchObject({ proventos: 2339_14, voltaNaGuia: 1739_14 })

  // O mês que já passou em repouso não baixa a média.
  await fechar('2026-07', { ...linha, r: resultadoDeTeste({ avosPagos: 0, adicionalNoturno: 0, horaExtra: 0 }) })
  // Had July entered as a zero, the average would fall from 484.48 to 403.73, five sixths of it.
  expect(await licenca('2026-09')).toEqual(setembro)

  // O segundo lançamento só prolonga a mesma licença.
  await lancar({ acao: 'encerrar', periodoId: 'l2_bia', fim: '2026-08-31' })
  await lancar(zerar('bia', 'l3', { inicio: '2026-09-01' }))
  expect(await licenca('2026-09')).toEqual(setembro)

  // Na prorrogação ela continua a recebê-la, e só os 120 dias voltam na guia.
  await lancar({ acao: 'encerrar', periodoId: 'l3_bia', fim: '2027-02-06' })
  // Only 1 to 7 December still belong to the 120 days. 7/30 of the salary and 7/30 of the average,
  // each rounded, are 466.67 and 113.05, or 579.72 together.
  expect(await licenca('2026-12')).toMatchObject({ proventos: 2484_48, voltaNaGuia: 579_72 })
})

test('a licença digitada depois de pago o mês não muda o que a pessoa recebe, e diz o que ainda volta na guia', async () => {
  await entrarNoTeste(servidor, 'RH')
  await admitir('e3', 'edna', { salarioCentavos: 2000_00 })
  const antes = await folhaDe('2026-08', 'e3')
  const { pessoas } = await calcularMes(antes)
  const plano = planoDoFechamento(antes)
  await guardarFolha(
    '2026-08',
    'e3',
    pessoas.map(pessoa => linhaAFechar(plano, pessoa)),
  )
  // Returns three things: whether a notice about edna was stored, the proposed differences in pay,
  // and the labels of the remaining remarks.
  const porAcertar = async () => {
    const recados = await banco.buscar<{ funcionarioId: string }>(`${RAIZ}/recados_do_mes_fechado`)
    const contexto = await folhaDe('2026-08', 'e3')
    const [fechada] = contexto.fechadasDoMes
    const { propostas, outras } = diferencasDaLinha(contexto, fechada!, fechada!.linhas[0]!)
    return [recados.some(({ funcionarioId }) => funcionarioId === 'edna'), propostas, outras.map(um => um.rotulo)]
  }
  expect(await porAcertar()).toEqual([false, [], []])
  await lancar(zerar('edna', 'l4'), true)
  // The leave covers 21 of August's 30 payroll days, and 21/30 of 2000.00 is 1400.00. The
  // proposals stay empty because her pay does not change; only the guide does.
  const aviso = `Licença-maternidade digitada depois do pagamento: reabra só esta pessoa, e ${formatarCentavos(1400_00)} voltam na guia`
  expect(await porAcertar()).toEqual([true, [], [aviso]])
})
