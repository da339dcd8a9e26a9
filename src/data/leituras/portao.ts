import { consulta, type Restricao } from '@nuvem/cliente/banco'
import { Consulta } from '@nuvem/cliente/referencias'
import { filtrosQueFaltam, regraDaColecao } from '@nuvem/comum/acesso'
import { tabelaDeAcesso } from '@/acesso'
import type { Ator } from '@/sessao/permissoes/ator'
import { nomeDoTipo } from '@/sessao/permissoes/colecoes'
import type { QuemLe } from '@/sessao/permissoes/dados'
import { papeisDaPessoa } from '@/sessao/permissoes/papeis'
import type { PapelBase } from '@/sessao/tipos'
import { colecaoDoAmbiente } from './referencias'

/** "assina": abre a leitura; "nao": este papel não recebe nada; "espera": ainda não se sabe quem é a pessoa. */
export type DecisaoDoPortao = 'assina' | 'nao' | 'espera'

const NINGUEM: Ator = {
  uid: '',
  email: null,
  tipo: 'pessoa',
  daEquipe: false,
  funcionarioId: null,
  orgId: '',
  nome: '',
  perfil: null,
  role: null,
  papeis: [],
  papeisExtras: [],
  extrasDoGrupo: [],
  permissoes: null,
  isSuperAdmin: false,
  soOlha: false,
  acoesProprias: null,
  acoesDoGrupo: null,
  padroesDasAcoes: {},
}

function comPapeis(quem: QuemLe & Partial<Ator>): Ator {
  const papeisExtras = [...new Set([...(quem.papeisExtras ?? []), ...(quem.extrasDoGrupo ?? [])])]
  const role = (quem.role ?? null) as PapelBase | null
  return { ...NINGUEM, ...quem, role, papeisExtras, papeis: papeisDaPessoa(role, papeisExtras) }
}

/** As regras não dependem de qual é o ambiente, só de a coleção ser de um. */
const regraDoAmbiente = (colecao: string) => regraDaColecao(tabelaDeAcesso, `orgs/qualquer/${colecao}`)

/** A mesma tabela que o servidor aplica: o que ele recusaria nem se pergunta. */
export function podeLerColecao(colecao: string, quem: QuemLe & Partial<Ator>): DecisaoDoPortao {
  const ator = comPapeis(quem)
  if (!ator.role && !ator.isSuperAdmin && ator.tipo === 'pessoa') return 'espera'
  return regraDoAmbiente(colecao)?.le(ator) ? 'assina' : 'nao'
}

/** Uma cópia se diz pelo que copia; o que não tem nome para quem lê, não se diz. */
export function textoSemAcesso(colecao: string): string {
  const original = tabelaDeAcesso[colecao]?.copiaDe?.colecao ?? colecao
  const nome = nomeDoTipo(original)
  const quais = nome === original ? '' : ` (${nome})`
  return `O seu acesso não inclui estes dados${quais}. Se precisar deles, peça a um administrador.`
}

/** A consulta com os filtros que esta pessoa tem de trazer: sem eles o servidor a recusa inteira. */
export function comOsFiltrosDaPessoa(ator: Ator, colecao: string, pedida: Consulta): Consulta {
  const { banco, crua } = pedida
  const faltam = filtrosQueFaltam(regraDoAmbiente(colecao), ator, crua)
  return faltam.length ? new Consulta(banco, { ...crua, filtros: [...crua.filtros, ...faltam] }) : pedida
}

export const consultaDaPessoa = (ator: Ator, colecao: string, ...restricoes: Restricao[]): Consulta =>
  comOsFiltrosDaPessoa(ator, colecao, consulta(colecaoDoAmbiente(colecao), ...restricoes))
