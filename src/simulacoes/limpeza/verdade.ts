import { type Dia, diasDoMes, type Mes } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { avosDoMes, criarContas, repousoDe } from '../salarios/contas'
import { DE_2026, divisorEm } from '../salarios/leis'
import { naData } from '../salarios/mundo'
import { ACORDOS, deFerias, ehFeriado, JORNADAS, type Pessoa, postoEm, refeicaoEm, trabalhou } from './mundo'

/* O que ganha cada uma, pela lei e pelo acordo de cada dia. */

const PASSAGENS = 2

const divisorDela = ({ jornada }: Pessoa, dia: Dia) => (jornada === '30' ? 150 : divisorEm(dia))
const acordoEm = (pessoa: Pessoa, dia: Dia, sabidoAte?: Dia) => ACORDOS[postoEm(pessoa, dia, sabidoAte).uf]
const insalubridadeEm = (pessoa: Pessoa, dia: Dia, sabidoAte: Dia) =>
  (DE_2026.minimo * postoEm(pessoa, dia, sabidoAte).insalubridade) / 100
const extrasDe = (pessoa: Pessoa, mes: Mes) =>
  diasDoMes(mes).filter(dia => pessoa.extras.has(dia) && trabalhou(pessoa, dia))
const feriadosDe = ({ feriados }: Pessoa, mes: Mes) => feriados.filter(dia => dia.startsWith(mes))

export function ganhos(pessoa: Pessoa, mes: Mes, sabidoAte: Dia) {
  const { pagos, media } = avosDoMes(pessoa, mes, dia => deFerias(pessoa, dia))
  const salarioEm = (dia: Dia) => naData(pessoa.salario, dia, sabidoAte)
  const porMes = media(dia => salarioEm(dia) + insalubridadeEm(pessoa, dia, sabidoAte))
  const salario = (media(salarioEm) * pagos) / 30
  const insalubridade = (media(dia => insalubridadeEm(pessoa, dia, sabidoAte)) * pagos) / 30

  const daHora = (dia: Dia) => porMes / divisorDela(pessoa, dia)
  // O feriado que se trabalhou lança-se no fim do mês, e paga-se em dobro.
  const noFeriado = feriadosDe(pessoa, mes).length * daHora(`${mes}-31`) * (JORNADAS[pessoa.jornada].minutos / 60) * 2
  const horas =
    somaDe(extrasDe(pessoa, mes), dia => daHora(dia) * (1 + acordoEm(pessoa, dia, sabidoAte).extra / 100)) + noFeriado
  const extra = horas + repousoDe(horas, mes, dia => ehFeriado(pessoa, dia), pessoa.jornada === '12x36')

  const faltas = (pessoa.faltas.filter(dia => dia.startsWith(mes)).length * porMes) / 30
  const veio = diasDoMes(mes).filter(dia => trabalhou(pessoa, dia))
  const passagensDe = (dias: readonly Dia[]) =>
    pessoa.usaVT ? somaDe(dias, dia => postoEm(pessoa, dia, sabidoAte).passagem * PASSAGENS) : 0
  return {
    ...{ salario, insalubridade, extra, horas, faltas, porMes, pagos },
    // Na folga trabalhada há condução, e não refeição.
    passagens: passagensDe([...veio, ...feriadosDe(pessoa, mes)]),
    refeicao: somaDe(veio, dia => refeicaoEm(pessoa, dia, sabidoAte)),
    parteDaRefeicao: somaDe(
      veio,
      dia => (refeicaoEm(pessoa, dia, sabidoAte) * acordoEm(pessoa, dia, sabidoAte).partePct) / 100,
    ),
    // Da folga trabalhada, ninguém lhe desconta nada.
    vt: Math.min(passagensDe(veio), (media(salarioEm) * 6) / 100),
    total: salario + insalubridade + extra - faltas,
  }
}

export function contasDe(pessoa: Pessoa) {
  const { contribuicao } = acordoEm(pessoa, pessoa.admissao)
  return criarContas({
    ...pessoa,
    ganha: (dia, sabidoAte) => naData(pessoa.salario, dia, sabidoAte) + insalubridadeEm(pessoa, dia, sabidoAte),
    ganhos: (mes, sabidoAte) => ganhos(pessoa, mes, sabidoAte),
    descontosDaFicha: () => contribuicao,
    mediaDasHoras(meses, { dia: quando, porMes, sabidoAte, fechado }) {
      const daHora = (dia: Dia) => porMes / divisorDela(pessoa, dia)
      // Todas valem o que vale uma hora a mais no dia em que se paga a média.
      const vezes = 1 + acordoEm(pessoa, quando, sabidoAte).extra / 100
      const horas = somaDe(meses, mes => {
        // As do feriado só contam depois de lançadas, quando se fecha o mês.
        const lancados = fechado(mes) ? feriadosDe(pessoa, mes) : []
        return (
          somaDe(extrasDe(pessoa, mes), dia => (dia < sabidoAte ? daHora(dia) * vezes : 0)) +
          somaDe(lancados, dia => daHora(dia) * (JORNADAS[pessoa.jornada].minutos / 60) * 2)
        )
      })
      return horas / Math.max(1, meses.length)
    },
  })
}
