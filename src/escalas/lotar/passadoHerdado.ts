import { type Dia, somarDias } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { diasAjustadosValidos } from '../jornada/escala'
import {
  jornadasAnterioresValidas,
  MAXIMO_DE_JORNADAS_ANTERIORES,
  registrarJornadaAnterior,
} from '../jornada/jornadaPorData'
import { diaEmQueFoiCriada, diaEmQueFoiEncerrada, lotacaoAtivaDaPessoa } from '../jornada/lotacao'
import { competenciaAnteriorDaData } from '../jornada/trocaDeEscala'
import type { DiaAjustado, Jornada, Lotacao } from '../tipos'
import { jornadaMudou } from './conferirLotacao'

/**
 * Quem só vê alguns postos recebe as batidas do mês inteiro, mas não a lotação que a pessoa teve noutro: a nova leva os dias já
 * vividos, ou cada folga da escala de antes lhe pareceria uma falta.
 */
export function passadoHerdado(
  nova: Jornada & Partial<Pick<Lotacao, 'funcionarioId'>>,
  escalas: readonly Lotacao[],
  hoje: Dia,
): Pick<Lotacao, 'jornadasAnteriores' | 'diasAjustados'> {
  const vividas = escalas
    .filter(({ funcionarioId }) => funcionarioId === nova.funcionarioId)
    // Na que nasceu hoje nenhum dia se viveu.
    .filter(lotacao => lotacao.tipoJornada && diaEmQueFoiCriada(lotacao) !== hoje)
  const ultimaEncerrada = vividas
    .filter(lotacao => diaEmQueFoiEncerrada(lotacao) >= competenciaAnteriorDaData(hoje))
    .sort((a, b) => compararTexto(diaEmQueFoiEncerrada(a), diaEmQueFoiEncerrada(b)))
    .at(-1)
  const anterior = lotacaoAtivaDaPessoa(vividas, nova.funcionarioId) ?? ultimaEncerrada
  if (!anterior) return {}
  const jornadasAnteriores = jornadaMudou(anterior, nova)
    ? registrarJornadaAnterior(anterior, hoje)
    : jornadasAnterioresValidas(anterior.jornadasAnteriores)
  const diasAjustados = diasAjustadosValidos(anterior.diasAjustados).filter(({ data }) => data < hoje)
  return {
    ...(!!jornadasAnteriores?.length && { jornadasAnteriores }),
    ...(diasAjustados.length > 0 && { diasAjustados }),
  }
}

/**
 * A reaberta voltaria a valer desde que nasceu: o que a pessoa viveu em outra lotação, depois que esta acabou, fica nela
 * como foi.
 */
export function passadoAoReabrir(
  lotacao: Lotacao,
  escalas: readonly Lotacao[],
  hoje: Dia,
): Pick<Lotacao, 'jornadasAnteriores' | 'diasAjustados' | 'encerradaEntre'> {
  const fim = diaEmQueFoiEncerrada(lotacao)
  if (!fim) return {}
  const encerrada = fim < hoje && {
    encerradaEntre: [...(lotacao.encerradaEntre ?? []), { de: fim, ate: somarDias(hoje, -1) }],
  }
  const ultima = escalas
    .filter(outra => outra.funcionarioId === lotacao.funcionarioId && diaEmQueFoiEncerrada(outra) > fim)
    .sort((a, b) => compararTexto(diaEmQueFoiEncerrada(a), diaEmQueFoiEncerrada(b)))
    .at(-1)
  if (!ultima) return { ...encerrada }
  const nela = registrarJornadaAnterior(lotacao, fim) ?? []
  const depoisDela = (registrarJornadaAnterior(ultima, hoje) ?? []).filter(({ ate }) => ate >= fim)
  const entre = ({ data }: DiaAjustado) => data >= fim && data < hoje
  return {
    jornadasAnteriores: [...nela, ...depoisDela].slice(-MAXIMO_DE_JORNADAS_ANTERIORES),
    ...encerrada,
    diasAjustados: [
      ...diasAjustadosValidos(lotacao.diasAjustados).filter(dia => !entre(dia)),
      ...diasAjustadosValidos(ultima.diasAjustados).filter(entre),
    ],
  }
}
