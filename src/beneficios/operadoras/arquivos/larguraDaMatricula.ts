/*
 * Finds how many characters of the employee number a layout keeps, by writing a sample file with a
 * very long number and measuring what survives. Results are cached per layout for the life of the
 * module.
 */
import { gerarArquivoDaOperadora } from './gerarArquivoDaOperadora'
import type { FichaDoArquivo, PedidoDeArquivo } from './tipos'

/**
 * Must be longer than the widest matricula column, because a run that comes back with all 80
 * letters is read as "not cut".
 */
const SONDA = 'Q'.repeat(80)

/**
 * The cast on func hides that only four fields are filled. A writer that starts to need another
 * field of the ficha has to cope with undefined here, or the measurement fails.
 */
const AMOSTRA: PedidoDeArquivo = {
  dados: {},
  cnpj: '11222333000181',
  razaoSocial: 'Amostra',
  competencia: '2026-01',
  agora: new Date('2026-01-01T12:00:00Z'),
  beneficio: 'VT',
  sistema: 'riocard',
  pessoas: [
    {
      func: { id: 'amostra', nome: 'Amostra', cpf: '52998224725', matricula: SONDA } as FichaDoArquivo,
      postoId: null,
      postoNome: null,
      valorDiaCentavos: 100,
      dias: 1,
      carregarCentavos: 100,
    },
  ],
  itensDe: () => [{ codigo: '', nome: 'Amostra', valorUnitarioCentavos: 100, quantidade: 1 }],
}

/**
 * Null is a valid cached answer, so the lookup tests has() and does not judge by the value.
 */
const medidas = new Map<string, number | null>()

/** Medida no próprio arquivo, para nunca divergir dele. Nula se o leiaute não escreve a matrícula, ou não a corta. */
export function larguraDaMatricula(layoutId: string): number | null {
  if (!medidas.has(layoutId)) {
    // Runs of two or more leave out a lone Q from other text. An unknown layout gives no file and
    // therefore an empty list.
    const trechos = gerarArquivoDaOperadora(layoutId, AMOSTRA)?.conteudo.match(/Q{2,}/g) ?? []
    // The leading 0 keeps Math.max from returning -Infinity when nothing matched. A 15-character
    // column leaves 15 Qs and gives 15; a column that keeps all 80 gives null.
    const largura = Math.max(0, ...trechos.map(({ length }) => length))
    medidas.set(layoutId, largura > 0 && largura < SONDA.length ? largura : null)
  }
  return medidas.get(layoutId) ?? null
}
