import { parcelaNoMes } from '@/beneficios/perfis/descontosRecorrentes'
import { registrosDe } from '@/beneficios/transporte/valeTransporte'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, mesesEntre, proximaCompetencia } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { valeNoMes } from '@/folha/lancamentos/lancamentosDoMes'
import { NATUREZAS_DO_LANCAMENTO } from '@/folha/lancamentos/naturezas'
import type { RegistrosDoAcerto } from './registrosDoAcerto'

interface Saida {
  func: Pick<Funcionario, 'descontosRecorrentes'>
  desligamento: Dia
}

/** O termo leva a parcela do mês da saída; do empréstimo que ia adiante, ninguém descontaria o resto. */
export function parcelasPorDescontar(
  { recorrentes }: Pick<RegistrosDoAcerto, 'recorrentes'>,
  { func, desligamento }: Saida,
): string[] {
  const mes = desligamento.slice(0, 7)
  const lancadas = recorrentes
    .filter(lancado => valeNoMes(lancado, mes) && NATUREZAS_DO_LANCAMENTO[lancado.natureza]?.lado === 'desconto')
    .map(({ descricao, valorCentavos, ate }) => ({
      descricao,
      valorCentavos,
      faltam: ate ? mesesEntre(proximaCompetencia(mes), ate).length : 0,
    }))
  const daFicha = registrosDe(func.descontosRecorrentes).map(desconto => ({
    ...desconto,
    faltam: (desconto.parcelas || 0) - (parcelaNoMes(desconto, mes) || desconto.parcelas || 0),
  }))
  return [...lancadas, ...daFicha].flatMap(({ descricao, valorCentavos, faltam }) =>
    faltam > 0
      ? `${descricao}: ${pluralizar(faltam, 'parcela', 'parcelas')} de ${formatarCentavos(valorCentavos)}`
      : [],
  )
}
