/*
 * Generates the demonstration data of a retroactive raise that arrives after the latest closed
 * month was paid. It picks people from the closed payroll, gives each a raised record and a notice
 * for the closed month, and then makes a complementary payroll, with its bills, for the first of
 * them. The amounts go through the same functions that compute differences and assemble a
 * complementary, so the example follows their rules. The parts listed in depoisDe must come first,
 * because the closed payroll is read from the collection they fill.
 */
import { separarLinhas } from '@nuvem/comum/linhas'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, paraISO } from '@/data/calendario/fuso'
import { PADRAO_DOS_COMPROMISSOS } from '@/data/calendario/vencimentos'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { ContextoDaFolha } from '../calculo/contexto'
import { contextoDoAcervo } from '../calculo/contextoDoAcervo'
import { contasDaComplementar } from '../contas/contasDaComplementar'
import { mesesFechados } from '../fechamento/demonstracao'
import { type FolhaFechada, folhaFechadaVigente, type LinhaDaFolhaFechada } from '../folhaFechada'
import { COMPLEMENTAR_COM_LINHAS, idDaComplementar, montarFolhaComplementar } from './folhaComplementar'
import { linhaComplementarDaPessoa } from './linhaComplementarDaPessoa'
import { diferencasDaLinha } from './mudancasDepoisDoPagamento'
import { idDoRecado } from './recados'

const DO_DP = { uid: 'exemplo', nome: 'Rosana Teixeira' }
const REAJUSTE = 1.045
/** O mês fechou à tarde, e a convenção chegou pouco depois. */
const REGISTRADO_AS = '17:30'

/**
 * The two dates differ on purpose: dtEf is the day the raise takes effect, the first of the closed
 * month, and aPartirDe the day it was registered. A salary of 200000 becomes 209000, and the old
 * one stays in antes.
 */
function reajuste({ salarioCentavos }: Funcionario, dtEf: Dia, aPartirDe: Dia) {
  const muda = { salarioCentavos: Math.round(Number(salarioCentavos) * REAJUSTE) }
  const em = paraISO(`${aPartirDe}T${REGISTRADO_AS}`)
  const mudanca = { aPartirDe, dtEf, muda, antes: { salarioCentavos }, motivo: 'dissidio', porNome: DO_DP.nome, em }
  // The list is replaced, not extended: gerar only chooses people who have no contractual changes
  // yet.
  return { ...muda, vigenciasContratuais: [mudanca] }
}

/**
 * Needs a context whose staff already has the raise, since the difference comes from comparing it
 * with the paid line.
 */
function complementar(contexto: ContextoDaFolha, fechada: FolhaFechada, paga: LinhaDaFolhaFechada) {
  const pagamentoEm = fechada.pagamentoEm!
  const { linha } = linhaComplementarDaPessoa(diferencasDaLinha(contexto, fechada, paga), {
    contexto,
    fechada,
    pagamentoEm,
    acertos: new Map(),
    podeAfastamento: false,
    comAfastamento: new Set(),
    pagamentos: { fechadas: [fechada], complementares: [], rescisoes: [] },
  })
  const { corpo } = montarFolhaComplementar({
    opcao: 'retificar',
    fechamento: fechada,
    numero: 1,
    pagamentoEm,
    linhas: [linha!],
    quem: DO_DP,
    motivo: 'Reajuste da convenção, pago antes das férias a pedido do colaborador.',
    agora: paraISO(`${diaNoFuso(fechada.fechadaEm)}T17:50`),
  })
  // The bills are derived from this same id, under which the document and its lines are also
  // stored.
  const id = idDaComplementar(fechada.id, 1)
  const contas = contasDaComplementar({ ...corpo!, id }, fechada, PADRAO_DOS_COMPROMISSOS).map(({ id, campos }) => {
    const venceEm = campos.dataVencimento!
    const pagamento = { status: 'Pago', dataPagamento: venceEm, valorPagoCentavos: campos.valorCentavos! }
    // A bill due before today is shown as paid in full on its due date; one due today or later is
    // still pending.
    const situacao = venceEm < contexto.hoje ? pagamento : { status: 'Pendente' }
    return documento('despesas', { id, ...campos, previstoPara: venceEm, ...situacao })
  })
  return [...(separarLinhas(COMPLEMENTAR_COM_LINHAS, id, corpo!, 'exemplo') as DocumentoDeExemplo[]), ...contas]
}

/** Um reajuste retroativo chegou depois de fechado o último mês: uma pessoa o recebe à parte, e duas esperam o acerto. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['folha/fechamento'],
  gerar(hoje, acervo) {
    const competencia = mesesFechados(hoje)[0]!
    const contexto = contextoDoAcervo(acervo, { competencia, empresaId: VIGILANCIA, hoje })
    const fechada = folhaFechadaVigente(contexto.fechadasDoMes, competencia, VIGILANCIA)!
    const registradoEm = diaNoFuso(fechada.fechadaEm)
    // Takes the eleventh to the thirteenth of the active people with a post, 30 paid days and no
    // earlier change. At least eleven must qualify, or there is no first person for the
    // complementary.
    const reajustadas = fechada.linhas
      .map(linha => ({ linha, ficha: contexto.quadro.get(linha.funcionarioId)! }))
      .filter(({ linha, ficha }) => linha.postoId && linha.r.avosPagos === 30 && ficha.status === 'Ativo')
      .filter(({ ficha }) => !ficha.vigenciasContratuais?.length)
      .slice(10, 13)
      .map(pessoa => ({ ...pessoa, dados: reajuste(pessoa.ficha, `${competencia}-01`, registradoEm) }))
    // The raised records exist only in memory at this point, so the complementary gets a staff map
    // made of them.
    const quadro = new Map(reajustadas.map(({ ficha, dados }) => [ficha.id, { ...ficha, ...dados }]))
    // Must be the same instant that reajuste writes in em, so that notice and change agree.
    const ultimaMudancaEm = paraISO(`${registradoEm}T${REGISTRADO_AS}`)
    return [
      ...reajustadas.flatMap(({ ficha: { id: funcionarioId }, dados }): DocumentoDeExemplo[] => [
        { colecao: 'funcionarios', id: funcionarioId, dados },
        {
          colecao: 'recados_do_mes_fechado',
          id: idDoRecado(competencia, funcionarioId),
          dados: { competencia, funcionarioId, ultimaMudancaEm },
        },
      ]),
      ...complementar({ ...contexto, quadro }, fechada, reajustadas[0]!.linha),
    ]
  },
}
