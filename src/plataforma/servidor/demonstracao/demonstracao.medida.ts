/*
 * Measures how long one tenant's writes wait while the demonstration is generated on the same
 * server. A client signed in to a neighbouring tenant keeps updating one document while
 * abrirDemonstracao runs, and the two share the flag that ends the loop and the longest wait seen
 * so far. The result is that wait divided by the whole generation time.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { construirAParte } from '@ferramentas/base/construir'
import { nuvemComo } from '@ferramentas/base/nuvemComo'
import { cronometrar, type Medir } from '@ferramentas/medidas/medida'
import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { abrirServidor } from '@/servidor'
import { criarAmbiente } from '@/sessao/servidor/ambientes'
import { abrirDemonstracao } from './entradas'

const VIZINHO = 'vizinho'
const ENTRE_ESCRITAS_MS = 20

export const medir: Medir = async () => {
  const dados = mkdtempSync(join(tmpdir(), 'medidas-'))
  const programa = join(resolve(await construirAParte()), 'servidor', 'linhaDeTrabalho.js')
  const servidor = await abrirServidor({
    porta: 0,
    dados,
    registro: 'calado',
    programaDasLinhas: pathToFileURL(programa),
  })
  try {
    const admin = { nome: 'Administrador', email: `admin@${VIZINHO}.example`, senha: 'senha das medidas' }
    await criarAmbiente(servidor, { id: VIZINHO, nome: 'Vizinho' }, admin)
    await servidor.banco.gravar(`orgs/${VIZINHO}/funcionarios/ana`, { nome: 'Ana' })
    const vizinho = await nuvemComo({ endereco: servidor.endereco, dados }, admin)
    const ana = documentoPorCaminho(vizinho.banco, 'orgs', VIZINHO, 'funcionarios', 'ana')
    let pronta = false
    let maiorEspera = 0
    const gravarSempre = async () => {
      for (let vez = 0; !pronta; vez++) {
        // One write at a time: the next starts only after this one is answered and the pause has
        // passed.
        const espera = await cronometrar(() => atualizarDocumento(ana, { observacoes: `vez ${vez}` }))
        maiorEspera = Math.max(maiorEspera, espera)
        await pausa(ENTRE_ESCRITAS_MS)
      }
    }
    // Not awaited here, so that the writes overlap with the generation.
    const gravando = gravarSempre()
    const total = await cronometrar(() => abrirDemonstracao(servidor, '2026-11-30'))
    pronta = true
    // Lets the last write finish, so its wait still counts and the client is not closed under it.
    await gravando
    await vizinho.fechar()
    // A longest wait of 300 ms during a generation of 6 s gives 0.05, under the 0.1 limit.
    return {
      nome: 'a maior espera de outro ambiente enquanto a demonstração é gerada ÷ o tempo dela',
      valor: maiorEspera / total,
      limite: 0.1,
    }
  } finally {
    await servidor.fechar()
    rmSync(dados, { recursive: true, force: true })
  }
}
