/*
 * Turns spreadsheet rows, each with the destination found for it, into stored bills or invoices.
 * `CRIADORES` picks the path by side: payables go in batches through `despesaGravar`, receivables
 * one by one through `criarFaturaImportada`. Both answer in the same form, one entry per row in
 * the order received, so the caller can treat them alike.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { hoje } from '@/data/calendario/fuso'
import { DESPESAS_POR_CHAMADA, type EscritaDeDespesa } from '@/data/lancamentos/despesa'
import { criarFaturaImportada } from '@/faturamento/fatura/criarFaturaImportada'
import { classeDoErro } from '@/sessao/erros/classes'
import { despesaGravar } from '../pagar/chamadas'
import { type DestinoDaLinha, notasDoNaoApontado } from './importacaoDestino'
import { type LinhaImportada, NOTA_DA_IMPORTACAO, ORIGEM_DA_IMPORTACAO } from './planilhaDeAgendamentos'

export interface LinhaComDestino {
  linha: LinhaImportada
  destino: DestinoDaLinha
}

/** Uma célula comprida demais derrubaria a leva inteira no servidor. */
const TEXTO_MAXIMO = 300

export function contaDaLinha({ linha, destino }: LinhaComDestino): EscritaDeDespesa {
  // The bank account is taken out of the spread because it belongs to the payment in `jaPaga`, not
  // to the bill; an unpaid row therefore does not carry it. `naoApontados` is not a field either,
  // and reaches the record only as text in `observacao`.
  const { naoApontados: _, contaBancariaId, ...ondeCai } = destino
  // Empty texts are dropped, so their fields are absent instead of blank.
  const textos = Object.entries({
    descricao: linha.descricao,
    fornecedorNome: linha.contraparte,
    fornecedorDocumento: linha.documento,
    referencia: linha.referencia,
    categoriaLegado: linha.categoriaTexto,
  }).flatMap(([campo, texto]) => (texto ? [[campo, texto.slice(0, TEXTO_MAXIMO)]] : []))
  return {
    op: 'criar',
    id: novoId(),
    campos: {
      ...Object.fromEntries(textos),
      ...ondeCai,
      valorCentavos: linha.valorCentavos,
      dataCompetencia: linha.competenciaISO ?? linha.vencimentoISO,
      dataVencimento: linha.vencimentoISO,
      previstoPara: linha.previstoISO ?? linha.vencimentoISO,
      observacao: [NOTA_DA_IMPORTACAO, ...notasDoNaoApontado(linha, destino)].join(' · ').slice(0, 2_000),
      importacao: { origem: ORIGEM_DA_IMPORTACAO, chave: linha.chave, em: hoje() },
    },
    ...(linha.pagamentoISO && {
      jaPaga: { em: linha.pagamentoISO, ...(contaBancariaId && { contaBancariaId }) },
    }),
  }
}

async function criarContas(leva: readonly LinhaComDestino[]) {
  const operacoes = leva.map(contaDaLinha)
  const { recusas } = await despesaGravar({ operacoes })
  // Refusals come back by id, so they are matched to the operations again to restore the order of
  // the batch. A row without a refusal yields null, meaning it went in.
  return operacoes.map(({ id }) => recusas.find(recusa => recusa.id === id)?.erro ?? null)
}

async function criarFatura({ linha, destino }: LinhaComDestino, fechadoAte?: string) {
  const { empresaId, contaBancariaId } = destino
  try {
    await criarFaturaImportada(
      { ...linha, descricao: linha.descricao.slice(0, TEXTO_MAXIMO), documento: linha.documento ?? '' },
      {
        origem: ORIGEM_DA_IMPORTACAO,
        fechadoAte,
        empresaId,
        contaBancariaId,
        notas: notasDoNaoApontado(linha, destino),
      },
    )
    return null
  } catch (erro) {
    // Sem rede, as linhas seguintes também não passariam.
    if (classeDoErro(erro) === 'unavailable') throw erro
    // Any other failure concerns this row alone: its message becomes the refusal and the import
    // can go on.
    return (erro as Error).message || 'Não consegui gravar.'
  }
}

interface Criador {
  porVez: number
  /** Para cada linha, por que não entrou, ou nulo. */
  criar: (leva: readonly LinhaComDestino[], fechadoAte?: string) => Promise<(string | null)[]>
}

export const CRIADORES: Record<'pagar' | 'receber', Criador> = {
  pagar: { porVez: DESPESAS_POR_CHAMADA, criar: criarContas },
  // Uma de cada vez: a primeira fatura de um cliente novo o cadastra para as seguintes.
  receber: { porVez: 1, criar: async ([uma], fechadoAte) => [await criarFatura(uma!, fechadoAte)] },
}
