/*
 * Warns about active people whose post has closed, and about people whose assignments in the month
 * do not fit in one shift pattern. The closed posts are gathered once per context, and the reader
 * made from them then judges one person at a time. Both checks read the person's assignments from
 * escalas, with an empty list for whoever has none.
 */
import { normalizarSituacao, SITUACAO_ATIVO } from '@/cadastro/situacaoDaPessoa'
import { fechouNumDia } from '@/data/calendario/calendarioDoPosto'
import { somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { jornadasNaoCabemNuma, postosDoDia } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import type { Conferencias } from './conferencia'

function leitorDosPostosFechados({ competencia, postos, escalas }: ContextoDaFolha) {
  const ultimoDia = ultimoDiaDoMes(competencia)
  const fechados = new Set([...postos].flatMap(([id, posto]) => (fechouNumDia(posto, ultimoDia) ? id : [])))
  const fechou = (id: string | null) => fechados.has(id ?? '')
  // Seven days in a row, counted from the month's last day, so each weekday is tried once.
  const umaSemana = datasDoPeriodo(ultimoDia, somarDias(ultimoDia, 6))
  return ({ func, postoId }: PessoaDaPrevia): boolean => {
    // Only active people count; with no closed post there is no need to read assignments.
    if (!fechados.size || normalizarSituacao(func.status) !== SITUACAO_ATIVO) return false
    const pedem = postosDoDia(escalas.get(func.id) ?? [], func)
    if (!pedem) return fechou(postoId)
    // De quem está em vários, basta um dia da semana em que só a pede o que fechou.
    return umaSemana.some(dia => {
      // On a day when no post asks for the person, every() over the empty list would be true and
      // report a closed post; postoId decides instead.
      const doDia = pedem(dia)
      return doDia.length ? doDia.every(fechou) : fechou(postoId)
    })
  }
}

export const daLotacao: Conferencias = contexto => {
  const { competencia, escalas } = contexto
  const mesInteiro = { de: `${competencia}-01`, ate: ultimoDiaDoMes(competencia) }
  return [
    {
      nivel: 'ressalva',
      chave: 'posto-fechado',
      caso: leitorDosPostosFechados(contexto),
      oQue: 'na equipe de um posto que já fechou: os dias sem batida não se descontam; a quem ainda trabalha, dê outro posto',
    },
    {
      nivel: 'ressalva',
      chave: 'lotacoes-a-mais',
      caso: ({ func }) => jornadasNaoCabemNuma(escalas.get(func.id) ?? [], func, mesInteiro),
      oQue: 'com mais de uma lotação que não cabe numa jornada: a conta usa só a primeira, confira as horas extras',
    },
  ]
}
