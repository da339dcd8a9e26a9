import { passouAOutro } from '@nuvem/comum/anteriores'
import { type Dia, type Mes, proximaCompetencia, somarDias, somarMeses } from '@/data/calendario/dias'
import { naData } from '@/data/passado/passado'
import {
  type JornadaComHistorico,
  jornadaNaData,
  jornadasAnterioresValidas,
  MAXIMO_DE_JORNADAS_ANTERIORES,
} from '../jornada/jornadaPorData'
import type { Lotacao } from '../tipos'
import { jornadaMudou } from './conferirLotacao'

const MESES_PARA_TRAS = 24

/** Os meses deste dia até hoje, sem ir mais de dois anos para trás. */
export function mesesDesde(dia: Dia, hoje: Dia): Mes[] {
  const meses: Mes[] = []
  const limite = somarMeses(hoje, -MESES_PARA_TRAS)
  for (let mes = (dia > limite ? dia : limite).slice(0, 7); mes <= hoje.slice(0, 7); mes = proximaCompetencia(mes))
    meses.push(mes)
  return meses
}

/** Cada trecho acaba num dos `fins`, ou em `ate`; `mudou` diz se o que acaba nesse dia é outro. */
function mesesDosTrechos(fins: readonly Dia[], ate: Dia, mudou: (fim: Dia) => boolean): Mes[] {
  const emOrdem = [...new Set([...fins, ate])].filter(fim => fim <= ate).sort()
  const meses = emOrdem.flatMap((fim, i) =>
    mudou(fim) ? mesesDesde(i ? somarDias(emOrdem[i - 1]!, 1) : '', ate).filter(mes => mes <= fim.slice(0, 7)) : [],
  )
  return [...new Set(meses)]
}

/** Os meses, até este dia, em que algum passa a ser medido por outra jornada. */
export function mesesDeOutraJornada(antes: JornadaComHistorico, depois: JornadaComHistorico, ate: Dia): Mes[] {
  const finsDe = (lotacao: JornadaComHistorico) => jornadasAnterioresValidas(lotacao.jornadasAnteriores).map(j => j.ate)
  const eram = finsDe(antes)
  const sao = finsDe(depois)
  // Com o histórico cheio, a jornada mais antiga sai sem que ninguém a tenha mudado.
  const esquecida = sao.length >= MAXIMO_DE_JORNADAS_ANTERIORES ? eram[0] : undefined
  return mesesDosTrechos(
    [...eram, ...sao],
    ate,
    fim => fim !== esquecida && jornadaMudou(jornadaNaData(antes, fim), jornadaNaData(depois, fim)),
  )
}

type PostoNoTempo = Pick<Lotacao, 'postoId' | 'anteriores'>

/** Os meses, até este dia, em que a pessoa passa a ter estado noutro posto. */
export const mesesDeOutroPosto = (antes: PostoNoTempo, depois: PostoNoTempo, ate: Dia): Mes[] =>
  mesesDosTrechos(
    [antes, depois].flatMap(({ anteriores = [] }) => anteriores.flatMap(a => (a.campo === 'postoId' ? a.ate : []))),
    ate,
    fim => passouAOutro(naData(antes, fim).postoId, naData(depois, fim).postoId),
  )
