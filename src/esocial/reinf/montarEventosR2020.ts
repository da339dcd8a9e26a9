/*
 * Turns a month's invoices into R-2020 events, and lists what keeps the remaining ones from being
 * declared. notaDaFatura takes each invoice to one of three ends: a ready note, a pending item, or
 * null when it does not belong here. Ready notes are then grouped by the taker's CNPJ, sorted and
 * summed. Notes in an accepted event keep the taker and service type declared there, and only the
 * others are worked out from today's records.
 */
import type { Cliente, Empresa } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { empresaDaFatura, faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { limparDocumento } from '@/data/texto/documento'
import { inteiroPositivo } from '@/data/texto/numeros'
import { retencoesDaFatura } from '@/faturamento/fatura/retencoesDaFatura'
import { servicoFiscalDoContrato } from '@/faturamento/fiscal/servicoFiscalDoContrato'
import type { ServicosFiscais } from '@/faturamento/fiscal/tipos'
import type { Contrato, Fatura, NotaFiscalServico } from '@/faturamento/tipos'
import { temFormaDeCnpj } from '../montagem/campos'
import { doMaisVelhoAoMaisNovo } from './conferencia'
import { MONITORAMENTO_FICA_DE_FORA, type NotaDaReinf, notaFiscalParaReinf, tipoDeServicoDaReinf } from './fonte'
import type {
  EventoR2020,
  EventoReinf,
  NotaDoR2020,
  PendenciaDaReinf,
  PendenciaDoMesDaReinf,
  PreviaDaReinf,
} from './tipos'

export interface FaturamentoDoMes {
  faturas: readonly Fatura[]
  contratos: ReadonlyMap<string, Contrato>
  clientes: ReadonlyMap<string, Cliente>
  empresa: Empresa
  config: Pick<ServicosFiscais, 'servicos'> | null
  notasPorFatura: ReadonlyMap<string, readonly NotaFiscalServico[]>
  perApur: Mes
  /** Os eventos aceitos do mês. */
  aceitos?: readonly EventoReinf[]
}

interface ComoSeDeclara {
  tomadorCnpj: string
  tomadorNome: string
  tpServico: string
}

/** A fatura cuja nota se cancelou pode ter outra, para outro tomador. */
const notaDe = ({ faturaId, numero }: Pick<NotaDoR2020, 'faturaId' | 'numero'>): string => `${faturaId}|${numero}`

/**
 * Keeps a later change in the client or the catalogue from moving a declared note to another taker
 * or service type.
 */
function jaDeclaradas({ aceitos = [], perApur }: FaturamentoDoMes): ReadonlyMap<string, ComoSeDeclara> {
  // Oldest first, so that if two accepted events hold the same note, the Map keeps the newer
  // declaration.
  const doMes = doMaisVelhoAoMaisNovo(aceitos).filter(um => um.situacao === 'aceito' && um.perApur === perApur)
  return new Map(
    doMes.flatMap(({ tomadorCnpj = '', tomadorNome = '', notas = [] }) =>
      notas.map(nota => [notaDe(nota), { tomadorCnpj, tomadorNome, tpServico: nota.tpServico }] as const),
    ),
  )
}

/**
 * Null when no INSS was withheld, which takes the invoice out of the R-2020. A retention without
 * its base is still returned, so that notaDaFatura can report it as SEM_BASE.
 */
function retencaoInssDaFatura(fatura: Fatura): { valor: number; base: number } | null {
  const item = retencoesDaFatura(fatura)?.itens?.find(({ id }) => id === 'inss')
  const valor = inteiroPositivo(item?.valorCentavos)
  return valor ? { valor, base: inteiroPositivo(item?.baseCentavos) } : null
}

/**
 * Returns text for a code and an object for a pending item, and peloCadastro tells them apart by
 * that. The messages go from the most specific cause to the least: monitoring, service without a
 * type, contract without a service, no contract.
 */
function tipoDoServico(
  { contratoId, postoId }: Fatura,
  { contratos, config }: FaturamentoDoMes,
  baseLegal?: BaseParaCalculo,
): string | PendenciaDaReinf {
  const contrato = contratos.get(contratoId ?? '')
  const servico = servicoFiscalDoContrato(contrato, config, postoId)
  const { codigo, motivo } = tipoDeServicoDaReinf(servico, contrato?.retencoes?.familia, baseLegal)
  if (codigo) return codigo
  const falta = (texto: string, comoResolver: string) => ({ campo: 'tpServico', texto, comoResolver })
  if (motivo === MONITORAMENTO_FICA_DE_FORA)
    return falta(
      `${motivo} Mas esta nota tem INSS retido — confira a retenção do contrato (e, se o cliente reteve, peça a devolução a ele).`,
      'Contratos → contrato → Retenções.',
    )
  if (servico)
    return falta(
      motivo,
      'Configuração fiscal → Catálogo de serviços → "Tipo de serviço na Reinf" (limpeza, vigilância, portaria ou trabalho temporário).',
    )
  if (contrato)
    return falta(
      `${`O contrato ${contrato.numero ?? ''}`.trim()} não tem serviço fiscal — sem ele o sistema não sabe o tipo de serviço da Reinf.`,
      'Contratos → o contrato → "Serviço fiscal (vai na nota)".',
    )
  return falta(
    `${contratoId ? 'O contrato desta fatura não foi encontrado (foi apagado?)' : 'A fatura não está ligada a um contrato'} — sem ele o sistema não sabe que serviço a nota prestou, nem o tipo de serviço da Reinf.`,
    'Ligue a fatura a um contrato que tenha "Serviço fiscal (vai na nota)" preenchido (na fatura avulsa, em "Contrato (opcional)").',
  )
}

const SEM_BASE: PendenciaDaReinf = {
  campo: 'vlrBaseRet',
  texto: 'A retenção de INSS desta fatura não tem a base gravada.',
  comoResolver: 'Recalcule a retenção da fatura (Faturamento → fatura → Retenções).',
}

function peloCadastro(
  fatura: Fatura,
  naNota: NotaDaReinf['tomador'],
  mes: FaturamentoDoMes,
  baseLegal?: BaseParaCalculo,
): ComoSeDeclara | PendenciaDaReinf {
  const cliente = mes.clientes.get(fatura.clienteId)
  // Document and name are taken together from one source, so the note's CNPJ is not paired with
  // the name in the registry. A client that is not found leaves `cnpj` undefined and ends in the
  // pending item below.
  const { cnpj, nome = '' } = temFormaDeCnpj(naNota?.documento)
    ? { cnpj: naNota?.documento, nome: naNota?.nome }
    : (cliente ?? {})
  if (!temFormaDeCnpj(cnpj))
    return {
      campo: 'ideTomador',
      texto: `O cliente "${cliente?.nome || '?'}" não tem CNPJ — o R-2020 só aceita tomador com CNPJ (ou CNO de obra).`,
      comoResolver: 'Corrija o CNPJ do cliente em Clientes.',
    }
  const tpServico = tipoDoServico(fatura, mes, baseLegal)
  if (typeof tpServico !== 'string') return tpServico
  return { tomadorCnpj: limparDocumento(cnpj), tomadorNome: nome, tpServico }
}

interface NotaPronta extends Omit<ComoSeDeclara, 'tpServico'> {
  nota: NotaDoR2020
}

/** A nota que vai, o que a impede, ou nulo se a fatura não é deste mês da Reinf. */
function notaDaFatura(
  fatura: Fatura,
  mes: FaturamentoDoMes,
  declaradas: ReadonlyMap<string, ComoSeDeclara>,
  baseLegal?: BaseParaCalculo,
): NotaPronta | PendenciaDaReinf | null {
  const inss = retencaoInssDaFatura(fatura)
  // These invoices are outside the R-2020 and not at fault, so they are skipped without a pending
  // item.
  if (!inss || !faturaEmitidaOuPaga(fatura) || fatura.eventoIds?.length) return null
  if (empresaDaFatura(fatura, mes.contratos) !== mes.empresa.id) return null
  const { nota, problema } = notaFiscalParaReinf(fatura, mes.notasPorFatura.get(fatura.id))
  // The note's date decides: an invoice from March with a note from April belongs to April. If the
  // note has a problem, the invoice's own date is used, so that the problem shows up in a single
  // month.
  if ((nota ?? fatura).dataEmissao?.slice(0, 7) !== mes.perApur) return null
  if (!nota) return problema
  const declarada = declaradas.get(notaDe({ faturaId: fatura.id, numero: nota.numero }))
  const como = declarada ?? peloCadastro(fatura, nota.tomador, mes, baseLegal)
  // Only a declaration has a `tpServico` property; in a pending item that word can appear just as
  // the value of `campo`.
  if (!('tpServico' in como)) return como
  // Tested after the taker and the service type, so their problems are shown first; an invoice
  // yields one pending item at a time.
  if (!inss.base) return SEM_BASE
  // `origem` and `tomador` are taken out here so that they do not go into the event's note.
  const { origem: _, tomador: __, ...daNota } = nota
  const { tpServico, ...tomador } = como
  const valores = { baseCentavos: inss.base, retencaoCentavos: inss.valor }
  return { ...tomador, nota: { faturaId: fatura.id, ...daNota, tpServico, ...valores } }
}

/**
 * Compares plain text without regard to locale, so the order does not depend on the machine.
 * Numbers are compared as text too: '10' comes before '9'.
 */
const emOrdem = (a: string, b: string) => Number(a > b) - Number(a < b)

/** Um evento por tomador. O mês de uma fatura é o da nota dela. */
export function montarEventosR2020(mes: FaturamentoDoMes, baseLegal?: BaseParaCalculo): PreviaDaReinf {
  const prontas: NotaPronta[] = []
  const declaradas = jaDeclaradas(mes)
  const pendencias: PendenciaDoMesDaReinf[] = []
  for (const fatura of mes.faturas) {
    const achado = notaDaFatura(fatura, mes, declaradas, baseLegal)
    if (!achado) continue
    // Pending items have no `nota` property, which is what separates the two lists.
    if ('nota' in achado) prontas.push(achado)
    else
      pendencias.push({
        faturaId: fatura.id,
        numero: fatura.numero ?? '',
        clienteNome: mes.clientes.get(fatura.clienteId)?.nome ?? '',
        problema: achado,
      })
  }
  const eventos = [...agruparPor(prontas, ({ tomadorCnpj }) => tomadorCnpj)]
    .sort(([a], [b]) => emOrdem(a, b))
    .map(([tomadorCnpj, doTomador]): EventoR2020 => {
      // Sorting by date and then number makes the order follow the notes and not the order in
      // which the invoices arrived.
      const notas = doTomador
        .map(({ nota }) => nota)
        .sort((a, b) => emOrdem(a.dataEmissao, b.dataEmissao) || emOrdem(a.numero, b.numero))
      // The name is that of the group's first ready note, before sorting. Totals are summed from
      // the notes themselves: bases of 1000 and 500 with 110 and 55 withheld give 1500 and 165.
      return {
        estabCnpj: limparDocumento(mes.empresa.cnpj),
        tomadorCnpj,
        tomadorNome: doTomador[0]!.tomadorNome,
        notas,
        totais: {
          brutoCentavos: somaDe(notas, nota => nota.vlrBrutoCentavos),
          baseCentavos: somaDe(notas, nota => nota.baseCentavos),
          retencaoCentavos: somaDe(notas, nota => nota.retencaoCentavos),
        },
      }
    })
  return { perApur: mes.perApur, eventos, pendencias }
}
