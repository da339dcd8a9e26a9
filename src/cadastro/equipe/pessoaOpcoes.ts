/*
 * Builds the options a person selector offers from the staff records. The posts are resolved once
 * into a map by person, then each record becomes one option or none, and the result is sorted by
 * name. Optional fields are left out of the option when empty, not set to undefined.
 */
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import type { OpcaoDePessoa } from '@/data/ui/pessoas/SeletorPessoa'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { classificarNome } from '../importacao/faxinaCadastro'
import { estaAtiva } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'

export interface OpcaoDoQuadro extends OpcaoDePessoa {
  inativo: boolean
  setor?: string
  cargo?: string
  posto?: string
}

interface OpcoesDoSeletor {
  escalas?: readonly Lotacao[]
  postos?: readonly Pick<Posto, 'id' | 'nome'>[]
  incluirInativos?: boolean
}

/**
 * Typed as unknown so that has() accepts whatever classificarNome returns, including classes not
 * listed here.
 */
const SOBRAS_DE_IMPORTACAO: ReadonlySet<unknown> = new Set(['numero', 'totalizador', 'cabecalho'])

/** O posto de cada pessoa: o da primeira lotação ativa cujo posto se conhece. */
function postoPorPessoa({ escalas = [], postos = [] }: OpcoesDoSeletor): ReadonlyMap<string, string> {
  const porId = mapaPorId(postos)
  const dePessoa = new Map<string, string>()
  for (const { status, funcionarioId, postoId } of escalas) {
    const nome = porId.get(postoId)?.nome
    // The has() check makes the first match win. A lotação without status does not count as
    // active, and one in an unknown post is passed over: with 'p9' then 'p1', both active and only
    // 'p1' known, the person gets the name of 'p1'.
    if (status === 'Ativo' && funcionarioId && nome && !dePessoa.has(funcionarioId)) dePessoa.set(funcionarioId, nome)
  }
  return dePessoa
}

/** As pessoas como todo seletor as oferece, sem as linhas de planilha que entraram como gente. */
export function pessoaOpcoes(funcionarios: readonly Funcionario[], opcoes: OpcoesDoSeletor = {}): OpcaoDoQuadro[] {
  const postos = postoPorPessoa(opcoes)
  return funcionarios
    .flatMap((pessoa): OpcaoDoQuadro[] => {
      const inativo = !estaAtiva(pessoa)
      // Only an explicit false leaves inactive people out; when omitted they stay, marked by
      // inativo.
      if (inativo && opcoes.incluirInativos === false) return []
      if (SOBRAS_DE_IMPORTACAO.has(classificarNome(pessoa.nome))) return []
      const { cargo, setor } = pessoa
      const posto = postos.get(pessoa.id)
      const detalhe = [cargo, setor, posto].filter(Boolean).join(' · ')
      return [
        {
          id: pessoa.id,
          nome: pessoa.nome ?? '',
          inativo,
          ...(detalhe && { detalhe }),
          ...(cargo && { cargo }),
          ...(setor && { setor }),
          ...(posto && { posto }),
        },
      ]
    })
    .sort((a, b) => compararTexto(a.nome, b.nome))
}
