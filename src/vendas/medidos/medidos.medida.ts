/*
 * Benchmarks the month calculation by running it for a large and a small generated company and
 * comparing the two. Preparation builds the records once and returns a function that does just the
 * calculation.
 */
import { DIA_DAS_MEDIDAS, empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Ponto } from '@/ponto/tipos'
import { entradasDoMes, medidorDoMes, type RegistrosDoMes } from './medirMes'

async function preparar(pessoas: number) {
  const acervo = await empresaGrande(pessoas)
  const pontos = acervo<Ponto>('pontos')
  const mes: RegistrosDoMes = {
    competencia: DIA_DAS_MEDIDAS.slice(0, 7),
    ate: DIA_DAS_MEDIDAS,
    agora: new Date(`${DIA_DAS_MEDIDAS}T23:00:00-03:00`),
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
    dp: null,
  }
  // Each call needs a new `medidorDoMes`, since its counters accumulate; reusing one would add the
  // same month twice.
  return () => {
    const { tarefas, resultado } = medidorDoMes(mes)
    for (const fazer of tarefas) fazer()
    return resultado()
  }
}

/**
 * Ten times the people should cost about ten times as much if the work grows linearly, which fits
 * under 12. Quadratic growth would approach 100.
 */
export const medir: Medir = async () => ({
  nome: 'os números medidos de um mês: 5.000 pessoas ÷ 500',
  valor: await comparar(3, await preparar(5_000), await preparar(500)),
  limite: 12,
})
