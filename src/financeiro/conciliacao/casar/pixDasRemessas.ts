import type { Empresa } from '@/cadastro/tipos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import type { CarimboDaConciliacao } from '@/data/lancamentos/conciliacao'
import { type Despesa, ORIGEM_DOS_EVENTOS } from '@/data/lancamentos/despesa'
import { pluralizar } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { estadoDoPix, pixDaRemessa, valorPagoDaDiaria } from '@/eventos/remessas/estadoDasDiarias'
import type { DiariaDeEvento, RemessaDeEvento } from '@/eventos/tiposDaNoite'

const ENTRE = '~'

/** Há bancos que debitam também os Pix que recusam, e os devolvem à parte. */
const COM_OS_RECUSADOS = '+'

/** Sem etiqueta, é o arquivo inteiro: há bancos que o debitam de uma vez. */
export const idDoPix = (remessaId: string, etiqueta = ''): string => `${remessaId}${ENTRE}${etiqueta}`

export function remessaDoPix(id: string): { remessaId: string; etiqueta: string } {
  const corte = id.lastIndexOf(ENTRE)
  const etiqueta = id.slice(corte + 1)
  return { remessaId: id.slice(0, corte), etiqueta: etiqueta === COM_OS_RECUSADOS ? '' : etiqueta }
}

export const ehOArquivoInteiro = ({ id, origem }: { id: string; origem?: string }): boolean =>
  origem === ORIGEM_DOS_EVENTOS && !remessaDoPix(id).etiqueta

/** O arquivo como o banco o debitou: é dele que volta uma parte. */
export const levaOsRecusados = ({ id }: { id: string }): boolean => id.endsWith(ENTRE + COM_OS_RECUSADOS)

const pago = (
  em: string,
  valorCentavos: number,
  conciliacao: CarimboDaConciliacao | undefined,
  contaBancariaId: string | null = null,
): Partial<Despesa> => ({
  status: 'Pago',
  dataPagamento: em,
  valorPagoCentavos: valorCentavos,
  pagamentos: [{ em, valorCentavos, contaBancariaId: conciliacao?.contaId ?? contaBancariaId }],
  ...(conciliacao && { conciliacao }),
})

function umPix(remessa: RemessaDeEvento, etiqueta: string, diarias: readonly DiariaDeEvento[]): Despesa | null {
  const { id, nsa, data, status, noExtrato, conciliacao, semArquivo, contaBancariaId } = remessa
  const veredicto = conciliacao?.[etiqueta]
  const carimbo = noExtrato?.[etiqueta]
  const paga = !!carimbo || diarias.every(({ pagamento }) => pagamento === 'pago')
  const cancelada = status === 'cancelada'
  const espera =
    veredicto?.situacao !== 'rejeitado' &&
    veredicto?.reparo?.acao !== 'devolvida' &&
    diarias.every(({ pagamento }) => pagamento === (cancelada ? 'pendente' : 'em_remessa'))
  if (!diarias[0] || !(paga || espera)) return null
  const valorCentavos = somaDe(diarias, diaria => valorPagoDaDiaria(remessa, diaria))
  const { prestadorNome } = diarias[0]
  const titulo: Despesa = {
    id: idDoPix(id, etiqueta),
    valorCentavos,
    status: 'Pendente',
    origem: ORIGEM_DOS_EVENTOS,
    descricao: semArquivo
      ? `Diária de ${prestadorNome}, paga por fora`
      : `Diária de ${prestadorNome} — remessa NSA ${nsa}${cancelada ? ', cancelada' : ''}`,
    fornecedorNome: prestadorNome,
    dataVencimento: data,
  }
  if (!paga) return titulo
  // O dia em que alguém a deu por paga pode ser de semanas depois: o dinheiro saiu no do arquivo.
  const em = carimbo?.baixaEm ?? carimbo?.em ?? veredicto?.dataRealISO ?? data
  // O que o banco também confirmou pelo retorno já não depende da linha: desfazê-la só tira o carimbo.
  const confirmada = carimbo && veredicto?.situacao === 'pago' && { ...carimbo, baixaEm: carimbo.baixaEm ?? em }
  return { ...titulo, ...pago(em, valorCentavos, confirmada || carimbo, contaBancariaId) }
}

/** Os Pix que o banco debita de uma vez: não o que ele recusou, nem o que voltou à fila antes de sair. */
export const etiquetasDoArquivo = (remessa: RemessaDeEvento): string[] =>
  [...pixDaRemessa(remessa).keys()].filter(etiqueta => {
    const veredicto = remessa.conciliacao?.[etiqueta]
    const estado = estadoDoPix(veredicto, [])
    return estado === 'devolvida' ? veredicto!.reparo!.oDinheiroVoltou : !/^recusado/.test(estado)
  })

/** O arquivo inteiro, enquanto os Pix dele tiveram todos a mesma sorte e nenhum tem uma linha só dele. */
function oArquivo(remessa: RemessaDeEvento, pix: readonly Despesa[]): Despesa | null {
  if (pix.length < 2) return null
  const { id, nsa, data } = remessa
  const [primeiro] = pix
  const { status, dataPagamento } = primeiro!
  // Basta um que só a linha tenha pagado para desfazê-la mexer nos pagamentos.
  const { conciliacao } = pix.find(um => !um.conciliacao?.baixaEm) ?? primeiro!
  const iguais = pix.every(
    um =>
      um.status === status &&
      um.conciliacao?.fitid === conciliacao?.fitid &&
      um.conciliacao?.contaId === conciliacao?.contaId,
  )
  if (!iguais) return null
  const ficaram = pixDaRemessa(remessa).size - pix.length
  const valorCentavos = somaDe(pix, um => um.valorCentavos)
  const { rateio } = conciliacao ?? {}
  const doArquivo = conciliacao && rateio && { ...conciliacao, rateio: { ...rateio, parteCentavos: valorCentavos } }
  return {
    id: idDoPix(id),
    valorCentavos,
    status: 'Pendente',
    origem: ORIGEM_DOS_EVENTOS,
    descricao: `Remessa NSA ${nsa}${ficaram ? '' : ' inteira'} — ${pix.length} Pix de diárias${ficaram ? `, sem ${pluralizar(ficaram, 'que não saiu', 'que não saíram')}` : ''}`,
    dataVencimento: data,
    ...(status === 'Pago' && pago(dataPagamento!, valorCentavos, doArquivo)),
  }
}

function comOsRecusados(remessa: RemessaDeEvento, foram: readonly Despesa[]): Despesa[] {
  const { id, nsa, data, totalCentavos, semArquivo } = remessa
  const todos = pixDaRemessa(remessa).size
  const voltam = todos - foram.length
  const devolve = voltam > 0 && totalCentavos > somaDe(foram, um => um.valorCentavos)
  if (semArquivo || !devolve || !foram[0] || foram.some(um => um.status !== 'Pendente')) return []
  return [
    {
      id: idDoPix(id, COM_OS_RECUSADOS),
      valorCentavos: totalCentavos,
      status: 'Pendente',
      origem: ORIGEM_DOS_EVENTOS,
      descricao: `Remessa NSA ${nsa} inteira — ${todos} Pix de diárias, com ${voltam} que o banco devolve`,
      dataVencimento: data,
    },
  ]
}

function daRemessa(remessa: RemessaDeEvento, dela: readonly DiariaDeEvento[]): Despesa[] {
  const diarias = mapaPorId(dela)
  const pix = [...pixDaRemessa(remessa)].flatMap(([etiqueta, ids]) => {
    const doPix = ids.flatMap(id => diarias.get(id) ?? [])
    return (doPix.length === ids.length && umPix(remessa, etiqueta, doPix)) || []
  })
  const noArquivo = new Set(remessa.semArquivo ? [] : etiquetasDoArquivo(remessa).map(um => idDoPix(remessa.id, um)))
  const juntos = pix.filter(um => noArquivo.has(um.id))
  if (juntos.length !== noArquivo.size) return pix
  const arquivo = oArquivo(remessa, juntos)
  const semOsDele = arquivo?.conciliacao ? pix.filter(um => !noArquivo.has(um.id)) : pix
  return [...semOsDele, ...(arquivo ? [arquivo] : []), ...comOsRecusados(remessa, juntos)]
}

/** Ainda na fila, é da cancelada de onde saiu: o banco pode tê-la pago assim mesmo, e a linha do extrato é que o diz. */
export const ONDE_ESTA_A_REMESSA = ['remessaId', 'arquivoCancelado.remessaId'] as const
const remessaDaDiaria = ({ remessaId, arquivoCancelado }: DiariaDeEvento): string =>
  remessaId || arquivoCancelado?.remessaId || ''

/** Os Pix das diárias com a forma das contas a pagar, para uma linha do extrato os achar. */
export function pixDasRemessas(
  remessas: readonly RemessaDeEvento[],
  diarias: readonly DiariaDeEvento[],
  empresas: readonly Empresa[],
): Despesa[] {
  const porRemessa = agruparPor(diarias, remessaDaDiaria)
  const porCnpj = new Map(empresas.map(({ id, cnpj }) => [limparDocumento(cnpj), id]))
  return remessas.flatMap(remessa => {
    // Do que se pagou sem arquivo, a empresa foi alguém que a escolheu: só o banco sabe de que conta saiu.
    const empresaId = !remessa.semArquivo && porCnpj.get(remessa.cnpjPagador || '-')
    const { mesesConciliados } = remessa
    return daRemessa(remessa, porRemessa.get(remessa.id) ?? []).map(pix => ({
      ...pix,
      ...(empresaId && { empresaId }),
      ...(mesesConciliados && { mesesConciliados }),
    }))
  })
}
