/*
 * Times working out the days off of 5,000 generated lotações over 31 days against parsing the same
 * lotações from JSON, so the result is a ratio rather than a time. Both sides start from the same
 * text.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { somarDias } from '@/data/calendario/dias'
import type { Lotacao } from '../tipos'
import { folgaPelaEscala } from './escala'

const TIPOS = ['12x36', '6x1', '12x36', '5x2', '24x48', '4x2']

export const medir: Medir = async () => {
  const dias = Array.from({ length: 31 }, (_, i) => somarDias('2027-01-01', i))
  // Only index 1 of TIPOS, the 6x1, gets a declared day off: lotação 1 gets [1], lotação 7 gets
  // [0].
  const texto = JSON.stringify(
    Array.from({ length: 5000 }, (_, i) => ({
      id: `lotacao-${i}`,
      funcionarioId: `pessoa-${i}`,
      postoId: `posto-${i % 500}`,
      status: 'Ativo',
      tipoJornada: TIPOS[i % TIPOS.length],
      horaEntrada: '07:00',
      horaSaida: '19:00',
      diaBase: somarDias('2026-01-01', i % 365),
      diasFolga: i % TIPOS.length === 1 ? [i % 7] : [],
    })),
  )
  const lotacoes: Lotacao[] = JSON.parse(texto)
  const folgasDoMes = () => lotacoes.map(lotacao => dias.filter(dia => folgaPelaEscala(dia, lotacao)))
  return {
    nome: 'as folgas do mês de 5.000 lotações ÷ ler essas lotações',
    valor: await comparar(9, folgasDoMes, () => JSON.parse(texto)),
    limite: 20,
  }
}
