/*
 * Measures how the time to export a month grows with its size, by comparing a client with 5,000
 * documents a month against one with 500. Each client gets its own seeded data, accounts and
 * signed-in accountant on a shared server, and hands back a function that exports one more month
 * per call. The ratio between the two is the value reported, with 12 as its limit.
 */
import { nuvemComo } from '@ferramentas/base/nuvemComo'
import { abrirServidorProprio, type ServidorProprio } from '@ferramentas/base/servidorProprio'
import { DIA_DAS_MEDIDAS as hoje } from '@ferramentas/medidas/empresaGrande'
import { AQUECIMENTO, comparar, type Medir } from '@ferramentas/medidas/medida'
import { noServidor } from '@nuvem/cliente/funcoes'
import { Lote } from '@nuvem/servidor/banco'
import { mesAnterior } from '@/data/calendario/dias'
import { abrirClienteProprio, SUL as empresaId } from '../paraPercursos'
import { admitir, ligarACentral, vincularContador } from '../paraTestes'
import { deParaPublicado } from './paraTestes'

const VEZES = 3
/** Um mês para cada volta: o que já foi exportado não daria lote. */
const MESES = Array.from({ length: AQUECIMENTO + VEZES }, (_, n) => mesAnterior(hoje.slice(0, 7), n))

async function clienteCom(servidor: ServidorProprio, documentos: number) {
  const { meios } = servidor
  const { orgId, raiz } = await abrirClienteProprio(servidor, `com-${documentos}`)
  await ligarACentral(meios, orgId)
  const conta = await vincularContador(meios, orgId, { empresas: [empresaId], email: `${orgId}@escritorio.example` })
  const lote = new Lote()
  for (const categoria of ['clientes', 'fornecedores', 'rec-contrato', 'des-outras'])
    lote.gravar(`${raiz}/contabil_valores/${categoria}`, deParaPublicado(conta.uid, empresaId, categoria, categoria))
  // Half the documents are invoices and half expenses, so 5,000 means 2,500 of each in every
  // month.
  for (const competencia of MESES)
    for (let i = 0; i < documentos / 2; i++) {
      const id = `${competencia}-${i}`
      const titulo = { empresaId, descricao: `Documento ${i}`, valorCentavos: 100 + i }
      const conta = { status: 'Pendente', categoriaId: 'des-outras', dataCompetencia: `${competencia}-10` }
      lote.gravar(`${raiz}/faturas/${id}`, { ...titulo, competencia, status: 'Emitida' })
      lote.gravar(`${raiz}/despesas/${id}`, { ...titulo, ...conta })
    }
  await servidor.semear(lote)
  const nuvem = await admitir(meios, await nuvemComo(servidor, conta), orgId, servidor.agora())
  const gerar = noServidor<typeof import('./servidor/contabilGerarLote.funcao')>('contabilGerarLote', { nuvem })
  // Each client consumes its own copy; popping from the shared list would leave the second client
  // short of months.
  const meses = [...MESES]
  async function exportar() {
    const { numeros } = await gerar({ orgId, empresaId, competencia: meses.pop()! })
    // Guards the measurement against timing an export that did less work than expected: at 1,500
    // entries a lot, 5,000 documents must give 4 lots and 500 must give 1.
    if (numeros.length !== Math.ceil(documentos / 1_500)) throw new Error(`Saíram ${numeros.length} lotes.`)
  }
  return { nuvem, exportar }
}

export const medir: Medir = async () => {
  const servidor = await abrirServidorProprio({ agora: hoje })
  try {
    const grande = await clienteCom(servidor, 5_000)
    const pequeno = await clienteCom(servidor, 500)
    const valor = await comparar(VEZES, grande.exportar, pequeno.exportar, () => servidor.meios.gatilhos.esperar())
    await Promise.all([grande.nuvem.fechar(), pequeno.nuvem.fechar()])
    return { nome: 'exportar um mês: 5.000 documentos ÷ 500', valor, limite: 12 }
  } finally {
    // The server is closed even when seeding or an export throws.
    await servidor.fechar()
  }
}
