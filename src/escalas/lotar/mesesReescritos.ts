import { type Dia, type Mes, proximaCompetencia, somarDias, somarMeses } from '@/data/calendario/dias'
import {
  type JornadaComHistorico,
  jornadaNaData,
  jornadasAnterioresValidas,
  MAXIMO_DE_JORNADAS_ANTERIORES,
} from '../jornada/jornadaPorData'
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

/** Os meses, até hoje, em que algum dia passa a ser medido por outra jornada. */
export function mesesReescritos(antes: JornadaComHistorico, depois: JornadaComHistorico, hoje: Dia): Mes[] {
  const finsDe = (lotacao: JornadaComHistorico) => jornadasAnterioresValidas(lotacao.jornadasAnteriores).map(j => j.ate)
  const eram = finsDe(antes)
  const sao = finsDe(depois)
  const fins = [...new Set([...eram, ...sao, hoje])].filter(fim => fim <= hoje).sort()
  // Com o histórico cheio, a jornada mais antiga sai sem que ninguém a tenha mudado.
  const esquecida = sao.length >= MAXIMO_DE_JORNADAS_ANTERIORES ? eram[0] : undefined
  const meses = fins.flatMap((fim, i) =>
    fim !== esquecida && jornadaMudou(jornadaNaData(antes, fim), jornadaNaData(depois, fim))
      ? mesesDesde(i ? somarDias(fins[i - 1]!, 1) : '', hoje).filter(mes => mes <= fim.slice(0, 7))
      : [],
  )
  return [...new Set(meses)]
}
