/*
 * Measures how publishing a value scales with the number of contracts, and what the lock adds to
 * an unrelated write. Both are ratios between two runs on the same server, so the speed of the
 * machine largely cancels out. Each client gets its own environment, seeded and linked before
 * anything is timed, and its `publicar` goes through the same two functions, draft then publish.
 */
import { nuvemComo } from '@ferramentas/base/nuvemComo'
import { abrirServidorProprio, type ServidorProprio } from '@ferramentas/base/servidorProprio'
import { DIA_DAS_MEDIDAS as hoje } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { noServidor } from '@nuvem/cliente/funcoes'
import { Lote } from '@nuvem/servidor/banco'
import { abrirClienteProprio, SUL } from '../paraPercursos'
import { admitir, ligarACentral, vincularContador } from '../paraTestes'

async function clienteCom(servidor: ServidorProprio, contratos: number) {
  const { meios } = servidor
  const { orgId, raiz } = await abrirClienteProprio(servidor, `com-${contratos}`)
  const lote = new Lote().gravar(`${raiz}/contabil_lotes/base`, {
    empresaId: SUL,
    origem: 'linha_de_base',
    situacao: 'publicado',
  })
  for (let i = 0; i < contratos; i++) lote.gravar(`${raiz}/contratos/c${i}`, { empresaId: SUL, status: 'Ativo' })
  await servidor.semear(lote)
  // The lock is on and the baseline date is already filled in, so the timed publications are
  // ordinary manual ones on a Central already in use.
  await ligarACentral(meios, orgId, { trava: true, linhaDeBaseEm: `${hoje}T12:00:00.000Z` })
  const conta = await vincularContador(meios, orgId, { empresas: [SUL], email: `${orgId}@escritorio.example` })
  const nuvem = await admitir(meios, await nuvemComo(servidor, conta), orgId, servidor.agora())
  const rascunhar = noServidor<typeof import('./servidor/contabilRascunho.funcao')>('contabilRascunho', { nuvem })
  const enviar = noServidor<typeof import('./servidor/contabilPublicar.funcao')>('contabilPublicar', { nuvem })
  // Each client counts its own rounds. The number gives every round a new batch id and flips the
  // value, true on the first and false on the second, so no round republishes what already
  // applies.
  let vez = 0
  async function publicar() {
    const loteId = `lote-${++vez}`
    const item = {
      chave: 'retencao.sofre.inss',
      valor: vez % 2 === 1,
      unidade: 'booleano',
      escopo: { tipo: 'cnpj' as const, id: SUL },
      vigencia: { inicio: hoje },
    }
    await rascunhar({ orgId, acao: 'gravar', loteId, empresaId: SUL, titulo: loteId, item })
    await enviar({ orgId, loteId })
  }
  return { raiz, nuvem, publicar }
}

export const medir: Medir = async () => {
  const servidor = await abrirServidorProprio({ agora: hoje })
  try {
    const grande = await clienteCom(servidor, 500)
    const pequeno = await clienteCom(servidor, 50)
    const publicar = await comparar(5, grande.publicar, pequeno.publicar, () => servidor.meios.gatilhos.esperar())
    await Promise.all([grande.nuvem.fechar(), pequeno.nuvem.fechar()])
    const semTrava = await abrirClienteProprio(servidor, 'sem-trava')
    // The random title makes successive writes differ, so none repeats the content already stored.
    const gravarEm = (raiz: string) => () =>
      servidor.meios.banco.gravar(`${raiz}/avisos/um`, { titulo: `${Math.random()}` })
    const gravar = await comparar(801, gravarEm(pequeno.raiz), gravarEm(semTrava.raiz))
    return [
      { nome: 'publicar um valor: 500 contratos ÷ 50', valor: publicar, limite: 12 },
      { nome: 'gravar fora dos campos do contador: com a trava ÷ sem', valor: gravar, limite: 1.1 },
    ]
  } finally {
    // Runs even if a measurement throws, so the server isn't left open.
    await servidor.fechar()
  }
}
