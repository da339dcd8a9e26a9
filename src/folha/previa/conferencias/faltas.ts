import { normalizarSituacao, SITUACAO_ATIVO } from '@/cadastro/situacaoDaPessoa'
import type { Dia } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { ausenciasDaEscalaPorDia } from '@/escalas/conferir/ausencias'
import { diasAbonados } from '@/escalas/jornada/ausenciasPorDia'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import { faltasPorFaltaDeBatida, semNenhumTurno } from '../faltasPorFaltaDeBatida'
import type { Conferencias } from './conferencia'

export const foraPorMotivoRegistrado = ({ func, r }: PessoaDaPrevia): boolean =>
  normalizarSituacao(func.status) !== SITUACAO_ATIVO || r.avosFerias + r.avosDeAfastamento > 0

/** A que ninguém decide não conta: quem foi ao enterro do pai ficaria com uma falta. De um dia já abonado, nada falta decidir. */
function diasPorAprovar({ ponto, competencia }: ContextoDaFolha, funcionarioId: string): Dia[] {
  const ausencias = ponto.ocorrencias.get(funcionarioId) ?? []
  const pendentes = ausencias.filter(({ aprovacao }) => aprovacao === 'pendente')
  if (!pendentes.length) return []
  const abonados = diasAbonados(ausencias)
  return [...ausenciasDaEscalaPorDia(pendentes).keys()]
    .filter(dia => dia.startsWith(competencia) && !abonados.has(dia))
    .sort()
}

const emTexto = (dias: readonly Dia[]): string => dias.map(diaEMes).join(', ')

/** As faltas que a conta desconta, e talvez não o sejam. */
export const dasFaltas: Conferencias = contexto => {
  const faltasDe = faltasPorFaltaDeBatida(contexto)
  return [
    {
      nivel: 'ressalva',
      chave: 'sem-registro',
      corrigeEm: 'espelho',
      caso(pessoa) {
        if (!semNenhumTurno(pessoa) || foraPorMotivoRegistrado(pessoa)) return false
        const { cobertas, outras } = faltasDe(pessoa)
        return !cobertas.length || outras.length > 0
      },
      oQue: 'com faltas e sem nenhum turno batido no mês',
    },
    // A empresa já sabia que não vinham, e ninguém disse porquê: a carteira vencida não se desconta como quem não apareceu.
    {
      nivel: 'ressalva',
      chave: 'falta-coberta',
      corrigeEm: 'espelho',
      caso: pessoa => emTexto(faltasDe(pessoa).cobertas),
      oQue: 'com falta num dia em que outra já estava marcada no lugar: se não foi falta, lance a ausência',
    },
    {
      nivel: 'ressalva',
      chave: 'ausencia-por-aprovar',
      corrigeEm: 'ausencias',
      caso: ({ func }) => emTexto(diasPorAprovar(contexto, func.id)),
      comQuemSai: true,
      oQue: 'com ausência à espera de aprovação: decida-a na Agenda da Escala, ou a folha segue o ponto',
    },
  ]
}
