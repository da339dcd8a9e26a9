import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, type Periodo, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { compararTexto } from '@/data/texto/basico'
import { diasAjustadosValidos } from '../jornada/escala'
import {
  guardaDiasDeEmpregado,
  jornadasAnterioresValidas,
  MAXIMO_DE_JORNADAS_ANTERIORES,
  registrarJornadaAnterior,
} from '../jornada/jornadaPorData'
import { diaEmQueFoiCriada, diaEmQueFoiEncerrada, lotacaoAtivaDaPessoa } from '../jornada/lotacao'
import { lotacaoNoPeriodo } from '../jornada/lotacaoNoPeriodo'
import { competenciaAnteriorDaData } from '../jornada/trocaDeEscala'
import type { AlteracaoDaEscala, DiaAjustado, Jornada, Lotacao } from '../tipos'
import { jornadaMudou } from './conferirLotacao'

/** Vai só até ao último dia do contrato que acabou, e as diárias de então não são uma jornada. */
function passadoDoOutroContrato(anterior: Lotacao, fim: Dia) {
  const deEmpregado = (registrarJornadaAnterior(anterior, fim) ?? []).filter(
    ({ tipoJornada }) => !ehFreelancer({ tipoJornada: tipoJornada ?? '' }),
  )
  const ultima = deEmpregado.pop()
  return ultima ? [...deEmpregado, { ...ultima, acabouOContrato: true as const }] : []
}

const passadoDoMesmo = (anterior: Lotacao, nova: Jornada, hoje: Dia) =>
  jornadaMudou(anterior, nova)
    ? registrarJornadaAnterior(anterior, hoje)
    : jornadasAnterioresValidas(anterior.jornadasAnteriores)

/**
 * Quem só vê alguns postos recebe as batidas do mês inteiro, mas não a lotação que a pessoa teve noutro: a nova leva os dias já
 * vividos, ou cada folga da escala de antes lhe pareceria uma falta, também no contrato que acabou antes da `admissao`.
 */
export function passadoHerdado(
  nova: Jornada & Partial<Pick<Lotacao, 'funcionarioId'>>,
  escalas: readonly Lotacao[],
  hoje: Dia,
  admissao = '',
): Pick<Lotacao, 'jornadasAnteriores' | 'diasAjustados'> {
  const doOutroContrato = (lotacao: Lotacao) => {
    const fim = diaEmQueFoiEncerrada(lotacao)
    return !!fim && fim <= admissao
  }
  const vividas = escalas
    .filter(({ funcionarioId }) => funcionarioId === nova.funcionarioId)
    // Na que nasceu hoje nenhum dia se viveu.
    .filter(lotacao => lotacao.tipoJornada && diaEmQueFoiCriada(lotacao) !== hoje)
    .filter(lotacao => diaEmQueFoiCriada(lotacao) >= admissao || guardaDiasDeEmpregado(lotacao))
  const ultimaEncerrada = vividas
    .filter(lotacao => doOutroContrato(lotacao) || diaEmQueFoiEncerrada(lotacao) >= competenciaAnteriorDaData(hoje))
    .sort((a, b) => compararTexto(diaEmQueFoiEncerrada(a), diaEmQueFoiEncerrada(b)))
    .at(-1)
  const anterior = lotacaoAtivaDaPessoa(vividas, nova.funcionarioId) ?? ultimaEncerrada
  if (!anterior) return {}
  const acabou = doOutroContrato(anterior) && diaEmQueFoiEncerrada(anterior)
  const jornadasAnteriores = acabou ? passadoDoOutroContrato(anterior, acabou) : passadoDoMesmo(anterior, nova, hoje)
  const diasAjustados = diasAjustadosValidos(anterior.diasAjustados).filter(({ data }) => data < (acabou || hoje))
  return {
    ...(!!jornadasAnteriores?.length && { jornadasAnteriores }),
    ...(diasAjustados.length > 0 && { diasAjustados }),
  }
}

/**
 * Reaberta, a lotação não toma para si os dias em que esteve encerrada: ficam nela como foram, com a jornada da lotação em que a pessoa
 * então esteve, ou sem nenhuma.
 */
export function comOsDiasFora(
  lotacao: Lotacao,
  escalas: readonly Lotacao[],
  fora: Periodo,
): Pick<Lotacao, 'jornadasAnteriores' | 'diasAjustados' | 'encerradaEntre'> {
  const outras = escalas.filter(({ id }) => id !== lotacao.id)
  const vivida = lotacaoNoPeriodo([lotacao, ...outras], { id: lotacao.funcionarioId }, fora)
  const estavaFora = ({ data }: DiaAjustado) => data >= fora.de && data <= fora.ate
  const jornadasAnteriores = [
    ...(registrarJornadaAnterior(lotacao, fora.de) ?? []),
    ...(registrarJornadaAnterior(vivida ?? {}, somarDias(fora.ate, 1)) ?? []).filter(({ ate }) => ate >= fora.de),
  ]
  return {
    jornadasAnteriores: jornadasAnteriores.slice(-MAXIMO_DE_JORNADAS_ANTERIORES),
    encerradaEntre: [...(lotacao.encerradaEntre ?? []), fora],
    diasAjustados: [
      ...diasAjustadosValidos(lotacao.diasAjustados).filter(dia => !estavaFora(dia)),
      ...diasAjustadosValidos(vivida?.diasAjustados).filter(estavaFora),
    ],
  }
}

/** A que se reabre só volta a valer hoje. */
export function passadoAoReabrir(lotacao: Lotacao, escalas: readonly Lotacao[], hoje: Dia) {
  const fora = { de: diaEmQueFoiEncerrada(lotacao), ate: somarDias(hoje, -1) }
  return fora.de && fora.de <= fora.ate ? comOsDiasFora(lotacao, escalas, fora) : {}
}

/**
 * A saída pode ter dito um último dia de antes de se registrar: desfeita, esses dias voltam a ser do posto. Nos seguintes já ninguém
 * esperava a pessoa.
 */
export function passadoAoDesfazer(
  lotacao: Lotacao,
  registradaEm: AlteracaoDaEscala['em'] | undefined,
  escalas: readonly Lotacao[],
  hoje: Dia,
) {
  const encerradaEm = [diaEmQueFoiEncerrada(lotacao), diaNoFuso(registradaEm)].sort().at(-1)!
  const carimbo = lotacao.alteracaoDaEscala
  const acabou = carimbo ? { ...lotacao, alteracaoDaEscala: { ...carimbo, encerradaEm } } : lotacao
  return passadoAoReabrir(acabou, escalas, hoje)
}
