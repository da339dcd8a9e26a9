import type { Dia } from '@/data/calendario/dias'
import { motivoDoErro } from '@/sessao/erros/frases'
import { normalizarEscalaSemanal } from '../jornada/diasDaEscalaSemanal'
import { tipoDeDistribuicao } from '../jornada/escala'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { Jornada, Lotacao, Posto } from '../tipos'
import type { Cadastros } from './cadastros'
import { bloqueiosDaLotacao, faltaNoPadrao, jornadaParaGravar, type Liberar } from './conferirLotacao'
import { criarLotacao } from './gravarLotacao'

export type NovaLotacao = Jornada & Pick<Lotacao, 'funcionarioId' | 'postoId'>

/** De onde o formulário parte: a primeira linha que o contrato pede ao posto. */
export function jornadaDoPosto(posto: Posto | undefined): Jornada {
  const { escala = '', horaInicio = '', horaFim = '' } = posto?.previstos?.[0] ?? {}
  const tipoJornada = [escala, normalizarEscalaSemanal(escala)].find(tipo => tipoDeDistribuicao(tipo) !== 'nenhum')
  return { tipoJornada: tipoJornada ?? '12x36', horaEntrada: horaInicio, horaSaida: horaFim, intervaloMin: null }
}

export const JA_ESTA_NO_POSTO = 'Esta pessoa já tem lotação ativa neste posto.'

export const jaEstaNoPosto = ({ funcionarioId, postoId }: NovaLotacao, { lotacoesDe }: Cadastros): boolean =>
  lotacoesDe(funcionarioId).some(lotacao => lotacao.postoId === postoId && lotacaoEmVigor(lotacao))

export function lotar(nova: NovaLotacao, cadastros: Cadastros, podeGravarPeriodo: boolean) {
  const { funcionarioId, postoId } = nova
  const { diasFolga, ...jornada } = jornadaParaGravar(nova)
  const nomes = {
    funcionarioNome: cadastros.pessoaDe(funcionarioId)?.nome ?? '',
    postoNome: cadastros.nomeDoPosto(postoId) ?? '',
  }
  return criarLotacao(
    { funcionarioId, postoId, ...nomes, ...jornada, ...(diasFolga.length > 0 && { diasFolga }), status: 'Ativo' },
    cadastros.lotacoesDe(funcionarioId),
    podeGravarPeriodo,
  )
}

/** Vazio quando a pessoa pode entrar. */
export const bloqueioNaEquipe = (nova: NovaLotacao, cadastros: Cadastros, hoje: Dia, liberar: Liberar): string =>
  jaEstaNoPosto(nova, cadastros)
    ? JA_ESTA_NO_POSTO
    : (bloqueiosDaLotacao(nova, cadastros, hoje, liberar)[0] ?? faltaNoPadrao(nova, hoje) ?? '')

export interface MembroDaEquipe {
  nova: NovaLotacao
  nome: string
  bloqueio: string
}

export interface EquipeCriada {
  criadas: string[]
  deFora: { nome: string; motivo: string }[]
}

/** A falha de um não segura os outros. */
export async function lotarEquipe(
  membros: readonly MembroDaEquipe[],
  cadastros: Cadastros,
  podeGravarPeriodo: boolean,
) {
  const resultado: EquipeCriada = { criadas: [], deFora: [] }
  for (const { nova, nome, bloqueio } of membros) {
    if (bloqueio) resultado.deFora.push({ nome, motivo: bloqueio })
    else
      await lotar(nova, cadastros, podeGravarPeriodo).then(
        ({ aviso }) => resultado.criadas.push(aviso ? `${nome} (${aviso})` : nome),
        erro => resultado.deFora.push({ nome, motivo: `não gravou: ${motivoDoErro(erro)}` }),
      )
  }
  return resultado
}
