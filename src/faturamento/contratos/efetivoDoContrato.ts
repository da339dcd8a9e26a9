/*
 * Compares the staff a contract pays for with the people actually assigned to its posts.
 * `contadorDoEfetivo` indexes people, assignments and posts once and returns a function that
 * answers for one contract at a time, so a long list doesn't repeat that work.
 */
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { linhasARepartir, outrosQueMudam } from '@/escalas/postos/repartirContrato'
import type { LinhaPrevista, Lotacao, Posto } from '@/escalas/tipos'
import type { Contrato } from '../tipos'

export interface EfetivoDoContrato {
  contratado: number
  /** Quem está em dois postos do contrato conta uma vez. */
  lotado: number
  porPosto: ReadonlyMap<string, number>
  /** Os postos que ainda esperam gente que o contrato deixou de pedir. */
  pedemAMais: readonly string[]
}

export interface QuemTrabalha {
  postos: readonly Posto[]
  escalas: readonly Lotacao[]
  pessoas: readonly Funcionario[]
  hoje: Dia
}

/** Quem contrata e quem escala olha para o posto: encheria um lugar que o cliente já não paga. */
function postosQuePedemAMais(funcoes: readonly LinhaPrevista[], postos: readonly Posto[]): string[] {
  const linhas = linhasARepartir(funcoes)
  if (!linhas.length) return []
  // One zero per line: the question is which existing posts would change if no new post took any
  // of the places.
  const semNenhumNovo = linhas.map(() => 0)
  return outrosQueMudam({ linhas, outros: postos }, semNenhumNovo).map(({ antes }) => antes.nome)
}

export function contadorDoEfetivo({ postos, escalas, pessoas, hoje }: QuemTrabalha) {
  // Collects those known to be inactive, so an assignment whose person isn't in `pessoas` still
  // counts.
  const desligadas = new Set(pessoas.filter(pessoa => !estaAtivaEm(pessoa, hoje)).map(({ id }) => id))
  const emVigor = escalas.filter(lotacao => lotacaoEmVigor(lotacao) && !desligadas.has(lotacao.funcionarioId))
  const lotacoesDe = agruparPor(emVigor, ({ postoId }) => postoId)
  const postosDe = agruparPor(postos.filter(postoAtivo), ({ contratoId }) => contratoId)
  // Counts distinct people: posts with {1, 2} and {2, 3} give 3 together but 2 each.
  const pessoasEm = (...postoIds: string[]) =>
    new Set(postoIds.flatMap(id => lotacoesDe.get(id) ?? []).map(({ funcionarioId }) => funcionarioId)).size
  return ({ id, funcoes = [], enderecos = [] }: Contrato): EfetivoDoContrato => {
    const doContrato = postosDe.get(id) ?? []
    // A post may arrive both through an address and through its own `contratoId`; the repetition
    // is harmless because the results go into a Set and a Map.
    const postoIds = [...enderecos.flatMap(({ postoId }) => postoId || []), ...doContrato.map(posto => posto.id)]
    // Negative or non-numeric quantities count as zero, so they can't reduce the total.
    return {
      contratado: funcoes.reduce((soma, { quantidade }) => soma + Math.max(0, Number(quantidade) || 0), 0),
      lotado: pessoasEm(...postoIds),
      porPosto: new Map(postoIds.map(postoId => [postoId, pessoasEm(postoId)])),
      pedemAMais: postosQuePedemAMais(funcoes, doContrato),
    }
  }
}

export const textoDoEfetivo = ({ lotado, contratado }: EfetivoDoContrato): string =>
  contratado > 0 ? `${lotado} de ${contratado}` : `${lotado}`
