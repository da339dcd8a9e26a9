import type { Ferias } from '@/afastamentos/tipos'
import { useOcorrencias } from '@/cadastro/equipe/useOcorrencias'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { daPessoa, entreOsDias } from '../conferir/historicoDaEscala'
import { diasDaConta } from '../conferir/semana'
import type { Lotacao, Turno } from '../tipos'
import { useRemanejosForaDaVista } from './useRemanejosForaDaVista'

/** Ao vivo, com os turnos que entram na soma das semanas destes dias. */
export function useDadosDaPessoa(funcionarioId: string, dias: readonly Dia[]) {
  const janela = diasDaConta(dias)
  const lendo = (colecao: string) => (funcionarioId ? colecao : semColecao)
  const dela = daPessoa(funcionarioId)
  const ficha = useDoc('funcionarios_quadro', funcionarioId)
  const escalas = useCollection<Lotacao>(lendo('escalas'), dela)
  const noPeriodo = janela ? entreOsDias(janela.deISO, janela.ateISO) : []
  const turnos = useCollection<Turno>(janela ? lendo('turnos') : semColecao, dela, ...noPeriodo)
  const foraDaVista = useRemanejosForaDaVista(janela?.deISO ?? hoje())
  const ferias = useCollection<Ferias>(lendo('ferias'), dela)
  const ocorrencias = useOcorrencias(lendo(AUSENCIAS), dela)
  return {
    ficha: ficha.data,
    escalas: escalas.data,
    turnos: [...turnos.data, ...foraDaVista.data.filter(turno => turno.funcionarioId === funcionarioId)],
    ferias: ferias.data,
    ocorrencias: ocorrencias.data,
    ...juntarLeituras(ficha, escalas, turnos, foraDaVista, ferias, ocorrencias),
  }
}
