import { type Dia, diaDaSemana, type Mes, somarDias } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { avosDoMes, criarContas, repousoDe } from '../salarios/contas'
import { divisorEm } from '../salarios/leis'
import { FERIADOS, previstoEm } from '../salarios/mundo'
import { deFerias, type Gente, salarioEm } from './mundo'

/* O que ganha cada um. Quem assina a carteira é o condomínio: nada disto depende de haver um cliente. */

const minutos = (de: number, ate: number) => Math.floor(ate / 60_000) - Math.floor(de / 60_000)

function horasDe({ papel, turnos }: Gente, mes: Mes, porMes: number, sabidoAte: Dia) {
  const doMes = turnos.filter(({ dia }) => dia.startsWith(mes) && dia < sabidoAte)
  const doze36 = papel.tipoJornada === '12x36'
  const daHora = (dia: Dia) => porMes / Math.min(papel.divisor ?? 220, divisorEm(dia))
  const extra = somaDe(doMes, ({ dia, entrada, saida, almoco }) => {
    const aMais =
      minutos(entrada, saida) -
      (almoco ? minutos(...almoco) : papel.intervaloMin) -
      previstoEm(papel, papel.intervaloMin)
    const vezes = !doze36 && (diaDaSemana(dia) === 0 || FERIADOS.includes(dia)) ? 2 : 1.5
    // Dez minutos por dia não contam (CLT, art. 58, § 1º).
    return aMais > 10 ? (aMais / 60) * daHora(dia) * vezes : 0
  })
  const noturno = somaDe(doMes, ({ dia, entrada, saida }) => {
    const [de, ate] = [Date.parse(`${dia}T22:00:00-03:00`), Date.parse(`${somarDias(dia, 1)}T05:00:00-03:00`)]
    const noite = Math.max(0, minutos(Math.max(de, entrada), Math.min(ate, saida)))
    // A hora da noite tem 52 minutos e meio, e vale mais 20 % (CLT, art. 73).
    return (noite / 52.5) * daHora(dia) * 0.2
  })
  return { extra, noturno }
}

/** Os quinze primeiros dias são do empregador. */
const doInss = ({ doente }: Gente, dia: Dia) => !!doente && somarDias(doente.de, 15) <= dia && dia <= doente.ate

export function contasDe(um: Gente) {
  const noInss = (dia: Dia) => doInss(um, dia)
  return criarContas({
    ...{ ...um, aprendiz: !!um.papel.vinculo, semTrabalho: noInss, foraDoDecimo: noInss },
    ganha: dia => salarioEm(um, dia),
    ganhos(mes, sabidoAte) {
      const { pagos, media } = avosDoMes(um, mes, dia => deFerias(um, dia), noInss)
      const porMes = media(dia => salarioEm(um, dia))
      const { extra, noturno } = horasDe(um, mes, porMes, sabidoAte)
      const dsr = repousoDe(extra, mes, dia => FERIADOS.includes(dia), um.papel.tipoJornada === '12x36')
      const faltas = (um.faltas.filter(dia => dia.startsWith(mes)).length * porMes) / 30
      const total = (porMes * pagos) / 30 + extra + noturno + dsr - faltas
      return { pagos, porMes, extra, noturno, dsr, faltas, horas: extra + noturno, total }
    },
    mediaDasHoras: (meses, { porMes, sabidoAte }) =>
      somaDe(meses, mes => {
        const { extra, noturno } = horasDe(um, mes, porMes, sabidoAte)
        return extra + noturno
      }) / Math.max(1, meses.length),
  })
}
