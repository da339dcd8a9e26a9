import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { contaNoMes, dataDaSaida, estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { vaiNoPeriodo } from './demonstrativos'
import { mesDoPeriodo } from './periodo'

/** A pessoa como era no período, se a folha dele a deve ter; senão, nula. */
export function naFolhaDoPeriodo(guardada: Funcionario, perApur: string, diaDeHoje: Dia): Funcionario | null {
  const mes = mesDoPeriodo(perApur)
  const ficha = noContratoDoMes(guardada, mes)
  const estava = (estaAtiva(ficha) || !!dataDaSaida(ficha)) && contaNoMes(ficha, mes, diaDeHoje)
  return estava && vaiNoPeriodo(guardada, perApur).vai ? ficha : null
}
