import { type Dia, diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { dataDaSaida, estaAtiva } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'

/** "2 anos e 3 meses"; vazio quando um dos dias não é um dia. */
export function tempoDeCasa(admissao: unknown, hoje: Dia): string {
  if (!ehDiaIso(admissao) || !ehDiaIso(hoje)) return ''
  if (admissao > hoje) return `começa em ${diaBr(admissao)}`
  const [anoA, mesA, diaA, anoH, mesH, diaH] = [...admissao.split('-'), ...hoje.split('-')].map(Number) as [
    number,
    number,
    number,
    number,
    number,
    number,
  ]
  const meses = 12 * (anoH - anoA) + mesH - mesA - (diaH < diaA ? 1 : 0)
  if (meses < 1) {
    const dias = diasEntre(admissao, hoje) ?? 0
    return dias === 0 ? 'desde hoje' : pluralizar(dias, 'dia', 'dias')
  }
  const anos = Math.floor(meses / 12)
  const resto = meses % 12
  return [anos && pluralizar(anos, 'ano', 'anos'), resto && pluralizar(resto, 'mês', 'meses')]
    .filter(Boolean)
    .join(' e ')
}

/** De quem saiu conta-se até a saída: o tempo de casa não cresce depois dela. */
export function tempoDeCasaDaFicha(ficha: Funcionario, hoje: Dia): string {
  const saida = dataDaSaida(ficha) ?? (estaAtiva(ficha) ? hoje : '')
  return tempoDeCasa(ficha.admissao, saida < hoje ? saida : hoje) || '—'
}
