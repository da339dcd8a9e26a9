import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { motivoDoErro } from '@/sessao/erros/frases'
import { contratados, quantidadeNoDia } from '../agenda/efetivo'
import { diasSeguidos } from '../agenda/quadro'
import type { Bloqueio } from '../conferir/veredicto'
import { COMO_LIBERAR } from '../conferir/veredictoDaSemana'
import { normalizarEscalaSemanal } from '../jornada/diasDaEscalaSemanal'
import { folgasDeclaradas, tipoDeDistribuicao } from '../jornada/escala'
import { JA_ESTA_NO_POSTO, jaEstaNoPosto, lotacaoEmVigor, saidasDoContrato } from '../jornada/lotacao'
import { cabemNumaSemana } from '../jornada/semanaEmVariosPostos'
import { type TurnoDe12Horas, turnosDaLinha } from '../jornada/turnosDe12Horas'
import type { Jornada, Lotacao, Posto } from '../tipos'
import type { Cadastros } from './cadastros'
import { conferirPelaEscala, faltaNoPadrao, jornadaParaGravar, type Liberar } from './conferirLotacao'
import { diaBaseSugerido, folgasSugeridas, type PadraoDaPessoa } from './distribuir'
import { criarLotacao } from './gravarLotacao'

export type NovaLotacao = Jornada & Pick<Lotacao, 'funcionarioId' | 'postoId' | 'noPostoDesde'>

/** De onde o formulário parte: a primeira linha que o contrato pede ao posto. */
export function jornadaDoPosto(posto: Posto | undefined): Jornada {
  const { escala = '', horaInicio = '', horaFim = '' } = posto?.previstos?.[0] ?? {}
  const tipos = [escala, normalizarEscalaSemanal(escala)]
  const tipoJornada = tipos.find(tipo => tipoDeDistribuicao(tipo) !== 'nenhum') ?? '12x36'
  const [turno] = turnosDoPosto(posto, tipoJornada) ?? [{ horaEntrada: horaInicio, horaSaida: horaFim }]
  return { tipoJornada, ...turno, intervaloMin: null }
}

/** Os dois turnos do posto que funciona o dia inteiro; nulo quando a jornada escolhida não é de 12 horas. */
export const turnosDoPosto = (posto: Posto | undefined, tipoJornada = ''): TurnoDe12Horas[] | null => {
  const linha = posto?.previstos?.[0]
  return linha ? turnosDaLinha({ ...linha, escala: tipoJornada }) : null
}

/** Os dias da semana em que o posto não pede ninguém desta jornada; nenhum, se nada diz dela ou se nunca fecha. */
export function folgasDeTodos(posto: Posto | undefined, tipoJornada: string, hoje: Dia): number[] {
  const escala = normalizarEscalaSemanal(tipoJornada)
  const linhas = posto?.previstos?.filter(linha => normalizarEscalaSemanal(linha.escala) === escala) ?? []
  if (!somaDe(linhas, contratados)) return []
  const semNinguem = diasSeguidos(hoje, 7).filter(dia => !somaDe(linhas, linha => quantidadeNoDia(linha, dia)))
  return folgasDeclaradas(semNinguem.map(diaDaSemana))
}

/** A jornada de quem entra no posto: o que já se escolheu e, no resto, o que o posto pede e as folgas que o deixam coberto. */
export function jornadaSugerida(
  posto: Posto | undefined,
  escolhas: Jornada,
  lotacoes: readonly Lotacao[],
  hoje: Dia,
): Jornada & PadraoDaPessoa {
  const jornada = { ...jornadaDoPosto(posto), ...escolhas }
  const { tipoJornada = '', horaEntrada } = jornada
  const doPosto = lotacoes.filter(lotacao => lotacao.postoId === posto?.id && lotacaoEmVigor(lotacao))
  const doTurno = doPosto.filter(lotacao => !horaEntrada || lotacao.horaEntrada === horaEntrada)
  return {
    ...jornada,
    tipoJornada,
    diaBase: escolhas.diaBase ?? diaBaseSugerido(tipoJornada, doTurno, hoje),
    diasFolga:
      escolhas.diasFolga ?? folgasSugeridas(tipoJornada, doPosto, hoje, folgasDeTodos(posto, tipoJornada, hoje)),
  }
}

/** Há mais tempo sem posto, a pessoa não está à espera de que se registre o seguinte. */
const DIAS_ENTRE_POSTOS = 31

/**
 * Pergunta-se desde quando está neste. De quem não estava noutro posto, nem deixou um há pouco, os dias de antes já contam neste; e uma
 * diária não muda os do emprego.
 */
export function jaTinhaEscala(
  { funcionarioId, tipoJornada }: Jornada & { funcionarioId: string },
  { lotacoesDe, pessoaDe }: Cadastros,
  hoje: Dia,
): boolean {
  const lotacoes = lotacoesDe(funcionarioId)
  const deixouHaPouco = () =>
    saidasDoContrato(lotacoes, pessoaDe(funcionarioId)?.admissao).some(
      dia => dia < hoje && dia >= somarDias(hoje, -DIAS_ENTRE_POSTOS),
    )
  return !ehFreelancer({ tipoJornada }) && (lotacoes.some(lotacaoEmVigor) || deixouHaPouco())
}

export const erroNoPostoDesde = (dia: Dia | undefined, hoje: Dia): string | false =>
  (dia === '' || (dia ?? '') > hoje) && 'Escolha um dia até hoje.'

/**
 * A que se deixa ao ir para o posto: com as duas abertas, a pessoa deveria as duas jornadas. A que cabe numa semana com a nova não é da
 * reserva técnica, e sim de um trabalho sem posto, como o do escritório; e uma diária não deixa nenhuma.
 */
export const lotacaoNaReserva = (nova: NovaLotacao, { lotacoesDe }: Cadastros): Lotacao | undefined =>
  lotacoesDe(nova.funcionarioId).find(
    lotacao =>
      lotacaoEmVigor(lotacao) &&
      !lotacao.postoId &&
      !!lotacao.tipoJornada &&
      !ehFreelancer({ tipoJornada: nova.tipoJornada }) &&
      !cabemNumaSemana([lotacao, nova]),
  )

export function lotar(nova: NovaLotacao, cadastros: Cadastros, podeGravarPeriodo: boolean) {
  const { funcionarioId, postoId, noPostoDesde } = nova
  const { diasFolga, ...jornada } = jornadaParaGravar(nova)
  const pessoa = cadastros.pessoaDe(funcionarioId)
  const nomes = {
    funcionarioNome: pessoa?.nome ?? '',
    postoNome: cadastros.nomeDoPosto(postoId) ?? '',
  }
  return criarLotacao(
    {
      funcionarioId,
      postoId,
      ...nomes,
      ...jornada,
      status: 'Ativo',
      ...(diasFolga.length > 0 && { diasFolga }),
      ...(noPostoDesde && { noPostoDesde }),
    },
    cadastros.lotacoesDe(funcionarioId),
    podeGravarPeriodo,
    pessoa?.admissao,
    lotacaoNaReserva(nova, cadastros),
  )
}

export interface MembroDaEquipe {
  nova: NovaLotacao
  nome: string
  /** Vazio quando a pessoa pode entrar. */
  bloqueio: string
  daLei: Bloqueio[]
}

export function membroDaEquipe(nova: NovaLotacao, cadastros: Cadastros, hoje: Dia, liberar?: Liberar): MembroDaEquipe {
  const nome = cadastros.pessoaDe(nova.funcionarioId)?.nome || 'pessoa'
  if (jaEstaNoPosto(nova, cadastros.lotacoesDe(nova.funcionarioId)))
    return { nova, nome, bloqueio: JA_ESTA_NO_POSTO, daLei: [] }
  const falta = faltaNoPadrao(nova, hoje)
  // Sem os dias de folga, a semana passaria do limite por um motivo que não é o verdadeiro.
  const mudanca = { antes: lotacaoNaReserva(nova, cadastros), depois: nova }
  const daLei = conferirPelaEscala(mudanca, cadastros, hoje, liberar).bloqueiosDetalhados.filter(
    ({ id }) => !falta || id !== 'semana-acima-do-limite',
  )
  return { nova, nome, daLei, bloqueio: daLei[0]?.texto.replace(COMO_LIBERAR, '') ?? falta ?? '' }
}

export interface EquipeCriada {
  criadas: { funcionarioId: string; nome: string }[]
  deFora: { nome: string; motivo: string }[]
}

/** Todos vão para a fila de uma vez, e a falha de um não segura os outros. */
export async function lotarEquipe(
  membros: readonly MembroDaEquipe[],
  cadastros: Cadastros,
  podeGravarPeriodo: boolean,
): Promise<EquipeCriada> {
  const desfechos = await Promise.all(
    membros.map(async ({ nova, nome, bloqueio }) => {
      if (bloqueio) return { nome, motivo: bloqueio }
      const { funcionarioId } = nova
      return lotar(nova, cadastros, podeGravarPeriodo).then(
        ({ aviso }) => ({ funcionarioId, nome: aviso ? `${nome} (${aviso})` : nome }),
        erro => ({ nome, motivo: `não gravou: ${motivoDoErro(erro)}` }),
      )
    }),
  )
  return {
    criadas: desfechos.filter(desfecho => 'funcionarioId' in desfecho),
    deFora: desfechos.filter(desfecho => 'motivo' in desfecho),
  }
}
