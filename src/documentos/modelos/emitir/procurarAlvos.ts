import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { filtrarPorValores } from '@/data/ui/listas/opcoes'
import type { AlvoDoModelo } from '../modelo'
import type { CandidatoDaEmissao } from './candidatosDoAlvo'

export type AlvoComLista = Exclude<AlvoDoModelo, 'nenhum'>

const SITUACAO_DE_SEMPRE: Readonly<Record<AlvoComLista, string>> = {
  colaborador: 'Trabalhando',
  cliente: 'Ativo',
  posto: 'Ativo',
  contrato: 'Ativo',
}

export const RECORTES_DOS_ALVOS = [
  ['empresa', 'Empresa'],
  ['cliente', 'Cliente'],
  ['posto', 'Posto'],
  ['funcao', 'Função'],
  ['situacao', 'Situação'],
] as const

/** Com a situação em nulo, ninguém a escolheu ainda. */
export type FiltrosDosAlvos = Record<'busca' | 'empresa' | 'cliente' | 'posto' | 'funcao', string> & {
  situacao: string | null
}

export const SEM_FILTROS: FiltrosDosAlvos = {
  busca: '',
  empresa: '',
  cliente: '',
  posto: '',
  funcao: '',
  situacao: null,
}

/** O papel que uma empresa assina começa pela gente dela: marcando todos, declararia como sua a das outras. */
export const filtrosAoAbrir = (candidatos: readonly CandidatoDaEmissao[], quemAssina = ''): FiltrosDosAlvos =>
  candidatos.some(({ empresa }) => empresa === quemAssina) ? { ...SEM_FILTROS, empresa: quemAssina } : SEM_FILTROS

/** Sem nada digitado, a lista é só de quem continua na casa; quem procura um nome procura-o em todos. */
export const situacaoEmUso = (alvo: AlvoComLista, { busca, situacao }: FiltrosDosAlvos): string =>
  situacao ?? (busca.trim() ? '' : SITUACAO_DE_SEMPRE[alvo])

export function procurarAlvos(
  alvo: AlvoComLista,
  candidatos: readonly CandidatoDaEmissao[],
  filtros: FiltrosDosAlvos,
): CandidatoDaEmissao[] {
  const situacao = situacaoEmUso(alvo, filtros)
  const servem = filtrarPorValores(
    candidatos,
    RECORTES_DOS_ALVOS.map(([campo]) => ({ valor: { ...filtros, situacao }[campo], de: c => c[campo] })),
  )
  const procurar = (lista: readonly CandidatoDaEmissao[], noDetalhe: boolean) =>
    buscarEOrdenar(lista, filtros.busca, ({ nome }) => nome, {
      manterOrdemSemBusca: true,
      ...(noDetalhe && { extraDe: ({ detalhe }) => detalhe }),
    })
  if (filtros.situacao !== null || situacao) return procurar(servem, true)
  // Quem escreve "vigilante" e marca todos não quer os que já saíram: esses se acham pelo nome, ou pelo CNPJ.
  const daCasa = (candidato: CandidatoDaEmissao) => candidato.situacao === SITUACAO_DE_SEMPRE[alvo]
  return [
    ...procurar(servem.filter(daCasa), true),
    ...procurar(
      servem.filter(candidato => !daCasa(candidato)),
      alvo === 'cliente',
    ),
  ]
}

/** O que se lê ao lado do nome; de quem já saiu, também isso. */
export const detalheDoAlvo = (alvo: AlvoComLista, { detalhe, situacao }: CandidatoDaEmissao): string =>
  [detalhe, situacao !== SITUACAO_DE_SEMPRE[alvo] && situacao].filter(Boolean).join(' · ')
