/*
 * Produces the demonstration's monthly indicators by running the real month calculation over the
 * demonstration's own collections. `parte` lists the parts it comes after, because it reads the
 * records they generate, and returns documents for `indicadores_operacao`.
 */
import { type Dia, mesAnterior, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { instanteNoFuso } from '@/data/calendario/fuso'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Ponto } from '@/ponto/tipos'
import type { MesMedido } from '../propostas/tipos'
import { entradasDoMes, medidorDoMes, type RegistrosDoMes } from './medirMes'

/**
 * The clock is fixed at 04:30 of `hoje` instead of being read from the system, so the same day and
 * records give the same figures. The month measured is the one `ate` falls in.
 */
function medir(ate: Dia, hoje: Dia, acervo: Acervo): MesMedido {
  const [ano, mes, dia] = hoje.split('-').map(Number) as [number, number, number]
  const competencia = ate.slice(0, 7)
  const pontos = acervo<Ponto>('pontos')
  const { tarefas, resultado } = medidorDoMes({
    competencia,
    ate,
    agora: new Date(instanteNoFuso(ano, mes, dia, 4, 30)),
    funcionarios: acervo<never>('funcionarios'),
    lotacoes: acervo<never>('escalas'),
    postos: acervo<never>('postos'),
    rondas: acervo<never>('rondas'),
    execucoes: acervo<never>('rondas_execucoes'),
    registros: {
      pontos: porPessoa(pontos),
      ocorrencias: porPessoa(acervo<never>('ocorrencias')),
      ajustes: porPessoa(acervo<never>('frequencia_ajustes')),
      ferias: porPessoa(acervo<never>('ferias')),
    },
    entradas: entradasDoMes(pontos),
    avulsos: acervo<never>('turnos'),
    dp: acervo<NonNullable<RegistrosDoMes['dp']> & { id: string }>('config').find(({ id }) => id === 'dp') ?? null,
  })
  // The tasks fill the counters that `resultado` returns, so all of them must run first.
  for (const fazer of tarefas) fazer()
  return resultado()
}

/** O ponto de exemplo começa no mês passado; o mês de antes foi parecido com ele. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['ponto', 'rondas', 'escalas/lotar'],
  // With hoje 2026-12-04 this yields October, November and December up to the 3rd. October is
  // November's result with its id, month and last day replaced; those keys must follow the spread
  // to win. On 2026-12-01 yesterday equals the last day of November, so no document is made for
  // December.
  gerar(hoje, acervo) {
    const ontem = somarDias(hoje, -1)
    const passado = ultimoDiaDoMes(mesAnterior(hoje.slice(0, 7)))
    const doPassado = medir(passado, hoje, acervo)
    const retrasado = mesAnterior(passado.slice(0, 7))
    return [
      { ...doPassado, id: retrasado, competencia: retrasado, medidoAte: ultimoDiaDoMes(retrasado) },
      doPassado,
      ...(ontem > passado ? [medir(ontem, hoje, acervo)] : []),
    ].map(mes => documento('indicadores_operacao', mes))
  },
}
