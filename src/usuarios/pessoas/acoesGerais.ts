import { catalogoDeAcoes, estaNasEspeciais, temAcaoGeral } from '@/sessao/permissoes/acoes'
import { podeFazer } from '@/sessao/permissoes/decidir'
import type { Acoes } from '../grupos/capacidades'

const gerais = catalogoDeAcoes.map(({ chave }) => chave).filter(chave => !estaNasEspeciais(chave))

interface Padrao {
  /** Um grupo sem nível serve à equipe, que pode todas. */
  papel: string | null | undefined
  /** No modelo antigo, as ações do grupo valem enquanto a pessoa não tem nenhuma sua. */
  doGrupo?: Acoes
}

export const acaoLigada = (acoes: Acoes, chave: string, { papel, doGrupo }: Padrao): boolean =>
  podeFazer(papel || 'RH', chave, { acoes: estaNasEspeciais(chave) || temAcaoGeral(acoes) ? acoes : doGrupo })

/** Escrever a primeira ação põe de lado o padrão de todas: as outras são escritas como estavam. */
export function alternarAcao(acoes: Acoes, chave: string, padrao: Padrao): Acoes {
  const comoEstao =
    estaNasEspeciais(chave) || temAcaoGeral(acoes)
      ? {}
      : Object.fromEntries(gerais.map(geral => [geral, acaoLigada(acoes, geral, padrao)]))
  return { ...acoes, ...comoEstao, [chave]: !acaoLigada(acoes, chave, padrao) }
}

/** Sem nenhuma ação geral escrita, volta a valer o padrão do papel. */
export const semAcoesGerais = (acoes: Acoes): Acoes =>
  Object.fromEntries(Object.entries(acoes).filter(([chave]) => estaNasEspeciais(chave)))
