import type { Cliente } from '@/cadastro/tipos'
import { podeMexerNaCompetencia } from '@/data/calendario/competenciaFechada'
import type { Dia, Mes } from '@/data/calendario/dias'
import { ehChaveDuplicada } from '@/data/chaves/duplicada'
import { criarPeloNome } from '@/data/gravacao/criarPeloNome'
import { addItem } from '@/data/gravacao/itens'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { paraComparar } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { acaoDaFatura } from './acaoDaFatura'

export interface RecebivelImportado {
  chave: string
  contraparte: string
  documento?: string
  descricao: string
  referencia?: string | null
  valorCentavos: number
  competenciaISO?: Dia | null
  vencimentoISO?: Dia | null
  pagamentoISO?: Dia | null
  pago: boolean
}

/** O que quem leu a planilha sabe da linha: de que sistema veio, e a empresa e a conta que achou para ela. */
interface Destino {
  origem: string
  fechadoAte?: Mes | null
  empresaId?: string
  contaBancariaId?: string
  notas?: string[]
}

/** Sem documento, vale o nome: senão cada linha criaria o seu cliente. */
async function clienteDaLinha(nome: string, documento: string): Promise<string> {
  const chave = (um: Pick<Cliente, 'nome' | 'cnpj'>) =>
    limparDocumento(documento) ? limparDocumento(um.cnpj) : paraComparar(um.nome)
  const novo = { nome, cnpj: documento, status: 'Ativo' }
  const existente = (await lerUmaVez('clientes')).find(cliente => chave(cliente) === chave(novo))
  if (existente) return existente.id
  if (!limparDocumento(documento)) return criarPeloNome('clientes', novo)
  return addItem('clientes', novo).catch(erro => {
    // Outra pessoa acaba de o cadastrar, talvez com a mesma planilha.
    if (ehChaveDuplicada(erro)) return erro.existenteId
    throw erro
  })
}

/** Responde o id da fatura; a recusa é lançada, para a linha ficar entre as não importadas. */
export async function criarFaturaImportada(
  { contraparte, documento = '', ...lancamento }: RecebivelImportado,
  { fechadoAte, ...destino }: Destino,
): Promise<string> {
  const competencia = lancamento.competenciaISO || lancamento.vencimentoISO
  const { motivo } = podeMexerNaCompetencia({ competencia, fechadoAte, acao: 'criar' })
  if (motivo) throw new Error(motivo)
  const nome = contraparte.trim() || `Cliente importado do ${destino.origem.toUpperCase()}`
  const linha = { ...lancamento, ...destino, clienteId: await clienteDaLinha(nome, documento) }
  return (await acaoDaFatura({ acao: 'importar', linha })).faturaId!
}
