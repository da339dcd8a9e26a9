/*
 * Measures how long a month of 5,000 assignments takes to resolve, relative to parsing the same
 * assignments from JSON, which makes the limit of 15 a ratio and not a time. The same text
 * supplies both the input and the baseline.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { somarDias } from '@/data/calendario/dias'
import { folgaNaData } from '../jornada/jornadaPorData'
import type { Lotacao, Posto } from '../tipos'
import { expedientesDosPostos } from './expedientes'
import { lotacoesValendo } from './lotacoesValendo'

const TIPOS = ['12x36', '6x1', '12x36', '5x2', '24x48', '4x2']
const DEZEMBRO = { de: '2026-12-01', ate: '2026-12-31' }

export const medir: Medir = async () => {
  // One post in four closes on holidays, 125 of the 500, and each post receives ten assignments.
  const postos = Array.from(
    { length: 500 },
    (_, i): Posto => ({
      ...{ id: `posto-${i}`, nome: `Posto ${i}`, clienteId: 'c', fechaNoFeriado: i % 4 === 0 },
      ...{ uf: 'SP', municipio: ['São Paulo', 'Santos', 'Campinas'][i % 3]! },
    }),
  )
  // Example of a transfer: assignment 10 is at `posto-10` now and was at `posto-11` up to 15
  // December.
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
      // Uma em cada dez mudou de posto a meio do mês.
      ...(i % 10 === 0 && { anteriores: [{ campo: 'postoId', ate: '2026-12-15', valor: `posto-${(i + 1) % 500}` }] }),
    })),
  )
  const lotacoes: Lotacao[] = JSON.parse(texto)
  const juntar = () => {
    const expedientes = expedientesDosPostos({ postos, config: null })
    return lotacoes.map(lotacao => lotacoesValendo([lotacao], DEZEMBRO, { expedientes }))
  }
  // Checks the result before timing it: if nobody worked at Christmas, or more than 1,000 did,
  // closures and days off were not applied as expected and the measurement would be of the wrong
  // work.
  const natal = juntar().filter(dela => dela.some(uma => !folgaNaData(uma, '2026-12-25'))).length
  if (!natal || natal > 1000) throw new Error(`No Natal trabalhariam ${natal} pessoas.`)
  return {
    nome: 'o mês de 5.000 lotações com feriados, fechos e transferências ÷ ler essas lotações',
    valor: await comparar(9, juntar, () => JSON.parse(texto)),
    limite: 15,
  }
}
