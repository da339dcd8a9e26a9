/*
 * Builds eight sample one-off invoices whose dates are all counted from the day passed in. Each
 * row of a table gives a text, a value, a due-date offset and an outcome function. The exported
 * function ties the row to a contract, works out its withholdings, marks the invoice as issued and
 * hands it to the outcome. The outcomes therefore rely on both issue and due dates being set, and
 * return a new invoice instead of changing the one received.
 */
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { montarExclusao } from '@/financeiro/lixeira/exclusaoDoLancamento'
import { estornarRecebimentos } from '../receber/registrarRecebimento'
import { retencoesDoContrato } from '../retencoes/calcularRetencoes'
import type { Contrato, Fatura } from '../tipos'
import { comCredito, emitidaEm, naManhaDe, QUEM_FATURA, recebidaEm } from './historia'

/**
 * The issue date is counted back from the due date: an invoice due in 12 days was issued 3 days
 * ago. A row offset above 15 would put the issue date in the future.
 */
const DIAS_DE_PRAZO = 15
/**
 * In cents: R$ 1,300.00, a third of the R$ 3,900.00 in the contested row, which is one guard out
 * of three. The credit and the dispute record share it so that they agree.
 */
const CONTESTADO_CENTAVOS = 1_300_00

/**
 * Dated two days after issue, so the invoice must already have dataEmissao.
 */
const ato = (fatura: Fatura, motivo: string) => ({
  em: naManhaDe(somarDias(fatura.dataEmissao!, 2)),
  por: QUEM_FATURA.nome,
  motivo,
})

const comoEsta = (fatura: Fatura) => fatura

const paga = (fatura: Fatura) => recebidaEm(fatura, fatura.dataVencimento!)

/**
 * Pays R$ 1,500.00 three days after issue. For the row due in 6 days that is 6 days ago, and the
 * rest of the R$ 5,200.00 stays open.
 */
const emParte = (fatura: Fatura) => recebidaEm(fatura, somarDias(fatura.dataEmissao!, 3), 1500_00)

/**
 * The credit goes in before the payment, because the payment defaults to the balance it finds at
 * that moment.
 */
const comGlosa = (fatura: Fatura) =>
  paga(
    comCredito(fatura, { motivo: 'glosa', descricao: 'Um vigilante a menos na segunda noite', valorCentavos: 320_00 }),
  )

/** O cliente tinha razão: abateu-se o que ele contestou, e ele pagou o resto. */
function contestada(fatura: Fatura): Fatura {
  const abatida = comCredito(fatura, {
    motivo: 'erro',
    descricao: 'Foram dois vigilantes, e não três',
    valorCentavos: CONTESTADO_CENTAVOS,
  })
  const [em, por] = [naManhaDe(fatura.dataEmissao!), QUEM_FATURA.nome]
  const contestacao = {
    em,
    por,
    motivo: 'O cliente diz que pediu dois vigilantes, e não três.',
    valorCentavos: CONTESTADO_CENTAVOS,
    resolvidaEm: em,
    resolvidaPor: por,
  }
  return paga({ ...abatida, contestacao })
}

function estornada(fatura: Fatura): Fatura {
  // Settles the whole balance on the issue day, so that there is a receipt to reverse.
  const comOPixDeOutro = recebidaEm(fatura, fatura.dataEmissao!)
  const estorno = estornarRecebimentos(comOPixDeOutro, ato(fatura, 'O Pix era de outro cliente.'))
  // The reversal is spread last so that its fields replace those of the first receipt; the second
  // payment then starts from the reopened balance.
  return paga({ ...comOPixDeOutro, ...estorno })
}

function cancelada(fatura: Fatura): Fatura {
  const cancelamento = ato(fatura, 'O evento foi desmarcado.')
  return { ...fatura, status: 'Cancelada', canceladaEm: cancelamento.em, cancelamento }
}

/**
 * The client is taken off the invoice and kept only in the deletion record, so the result has no
 * clienteId.
 */
function excluida({ clienteId, ...resto }: Fatura): Fatura {
  const fatura = resto as Fatura
  // statusAnterior must be read here, before the status below becomes 'Cancelada'; for these
  // samples it is 'Emitida'.
  const exclusao = montarExclusao({
    ...ato(fatura, 'Lançada duas vezes.'),
    porUid: QUEM_FATURA.uid,
    statusAnterior: fatura.status,
    clienteId,
  })
  return { ...fatura, status: 'Cancelada', canceladaEm: exclusao.em, exclusao }
}

/**
 * The last row repeats the text, value and due date of 'paga', which is what makes it a plausible
 * double entry.
 */
const AVULSAS: [id: string, descricao: string, reais: number, venceEmDias: number, desfecho: typeof comoEsta][] = [
  ['a-vencer', 'Reforço de vigilância na assembleia', 2_400, 12, comoEsta],
  ['parcial', 'Cobertura extra durante a obra', 5_200, 6, emParte],
  ['paga', 'Vigilância extra no feriado', 1_860, -7, paga],
  ['com-glosa', 'Ronda adicional no estacionamento', 3_140, -22, comGlosa],
  ['estornada', 'Posto temporário na mudança', 4_480, -45, estornada],
  ['contestada', 'Segurança da festa de aniversário', 3_900, -10, contestada],
  ['cancelada', 'Segurança da feira de negócios', 3_900, -5, cancelada],
  ['excluida', 'Vigilância extra no feriado', 1_860, -7, excluida],
]

/** Contadas a partir de hoje: em qualquer dia há uma que ainda vence, e o que deu trabalho já se resolveu. */
export function faturasAvulsas(hoje: Dia, contratos: readonly Contrato[], satisfeito: string): Fatura[] {
  // A contract with an empty funcoes list drops out too, since a length of 0 is falsy.
  const daVigilancia = contratos.filter(
    ({ empresaId, clienteId, funcoes }) => empresaId === VIGILANCIA && clienteId !== satisfeito && funcoes?.length,
  )
  return AVULSAS.map(([id, descricao, reais, venceEmDias, desfecho], i) => {
    // Contracts are dealt out in rotation: with three of them, rows 0, 3 and 6 share the first. At
    // least one must survive the filter, or there is no contract to read below.
    const contrato = daVigilancia[i % daVigilancia.length]!
    const vencimento = somarDias(hoje, venceEmDias)
    const emissao = somarDias(vencimento, -DIAS_DE_PRAZO)
    const { gravadas } = retencoesDoContrato(reais * 100, contrato, { emissao, vencimento })
    const fatura: Fatura = {
      id: `avulsa-${id}`,
      status: 'Prevista',
      descricao,
      valorCentavos: reais * 100,
      adicional: true,
      contratoId: contrato.id,
      clienteId: contrato.clienteId,
      empresaId: VIGILANCIA,
      competencia: emissao.slice(0, 7),
      dataVencimento: vencimento,
      ...(gravadas && { retencoes: gravadas }),
    }
    return desfecho(emitidaEm(fatura, emissao))
  })
}
