/*
 * Fills an in-memory server with completed documents for two organizations, one holding 24 months
 * and the other 3, then times the same date-filtered query on both. The query matches the same
 * three months in each, so the measured value shows whether the cost of opening the list grows
 * with stored history. The documents must all be written before the timing starts.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { mesesEntre } from '@/data/calendario/dias'
import { abrirServidor } from '@/servidor'
import { comDerivados } from './servidor/naMesa'
import type { Envelope, Signatario } from './tipos'

const HOJE = '2026-12-31T12:00:00.000Z'
/**
 * Ninety days before HOJE: 31 days back is 30 November, 61 is 31 October and 90 is 2 October. Move
 * one and the other must follow.
 */
const DESDE = '2026-10-02'
const POR_MES = 1_000

function espelho(mes: string, n: number): Envelope {
  const respondeuEm = `${mes}-05T12:00:00.000Z`
  const pessoa = { id: 'p1', nome: `Pessoa ${n}`, papel: 'assinar', resposta: 'concordo', respondeuEm } as Signatario
  const dados = {
    id: `${mes}-${n}`,
    titulo: `Espelho de ponto ${mes} — Pessoa ${n}`,
    modo: 'espelho',
    situacao: 'em_curso',
    signatarios: [pessoa],
    empresas: [`empresa-${n % 3}`],
    final: { caminho: '', hash: '', bytes: 0, em: respondeuEm },
  } as const satisfies Envelope
  return comDerivados(dados, HOJE, respondeuEm)
}

/** A lista e o painel abrem com os últimos 90 dias, por mais anos de espelhos que haja. */
export const medir: Medir = async () => {
  const servidor = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const banco = servidor.banco.semGatilhos()
  for (const [ambiente, desde] of [
    ['longo', '2025-01'],
    ['curto', '2026-10'],
  ] as const)
    for (const mes of mesesEntre(desde, '2026-12')) {
      // One batch per month, so 27 batches of 1,000 documents.
      const lote = banco.lote()
      for (let n = 0; n < POR_MES; n++) {
        const { id, ...dados } = espelho(mes, n)
        lote.criar(`orgs/${ambiente}/assinaturas/${id}`, dados)
      }
      await banco.escrever(lote)
    }
  const abrir = async (ambiente: string) => {
    const lidos = await banco.buscar(`orgs/${ambiente}/assinaturas`, { filtros: [['listadoAte', '>=', DESDE]] })
    // Both organizations must return October to December, 3,000 documents; otherwise the two
    // timings would compare different amounts of work.
    if (lidos.length !== 3 * POR_MES) throw new Error(`A lista veio com ${lidos.length} documentos.`)
  }
  const valor = await comparar(
    15,
    () => abrir('longo'),
    () => abrir('curto'),
  )
  await servidor.fechar()
  return { nome: 'a lista de documentos com 24 meses de espelhos ÷ com 3', valor, limite: 1.5 }
}
