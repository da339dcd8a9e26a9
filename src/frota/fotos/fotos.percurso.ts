/*
 * Plays a phone that takes photos without signal and expects the server to end up holding them:
 * one after the page was closed and reopened, the other with the page left open. The photos go
 * straight into the browser's IndexedDB queue, so the running app has to find and upload them by
 * itself. The last step checks that a stored path refuses different content.
 */
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { guardarArquivo, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import { expect, type Page } from '@playwright/test'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { FotoNaFila } from '@/data/fotos/guardadas'
import { caminhoDaFotoDaVistoria } from './caminhos'

const { uid } = QUEM_ENTRA.colaborador
const ambiente = RAIZ.slice('orgs/'.length)
const fotoNova = (nome: string): FotoNaFila => ({
  caminho: caminhoDaFotoDaVistoria(ambiente, uid, 'vistoria-1', nome),
  dataUrl: `data:image/jpeg;base64,${Buffer.from([0xff, 0xd8, 0xff, 0xe0]).toString('base64')}`,
  tentativas: 0,
  ultimoErro: null,
  guardadaEm: 1,
  ambiente,
  uid,
})

/** O que fica no aparelho quando um formulário guarda a foto. */
const fotografar = (pagina: Page, foto: FotoNaFila) =>
  pagina.evaluate(
    nova =>
      new Promise((pronto, falhou) => {
        // Opened without a version, it takes the database as it stands. If the app had not created
        // it yet, this would make an empty one with no 'fila' store, which is why the test first
        // waits for the name to appear.
        const pedido = indexedDB.open('tarvo-vistoria-fotos')
        pedido.onerror = falhou
        pedido.onsuccess = () => {
          const gravacao = pedido.result.transaction('fila', 'readwrite')
          gravacao.objectStore('fila').put(nova)
          gravacao.onerror = falhou
          // Resolves when the transaction completes, not at the put, because the caller may close
          // the page straight afterwards.
          gravacao.oncomplete = () => pronto(pedido.result.close())
        }
      }),
    foto,
  )

percurso('a foto tirada sem sinal sobe sozinha, ainda que se feche a página', async ({ abrir, servidor, nuvemDe }) => {
  const { arquivos } = servidor.meios
  const chegou = ({ caminho }: FotoNaFila) =>
    expect.poll(() => arquivos.ler(caminho).catch(() => null), { timeout: 30_000 }).toMatchObject({ porUid: uid })
  const celular = await abrir('colaborador', '/', CELULAR)
  const aparelho = celular.context()
  const temFila = () => celular.evaluate(async () => (await indexedDB.databases()).map(({ name }) => name))
  await expect.poll(temFila).toContain('tarvo-vistoria-fotos')

  const porta = fotoNova('porta')
  const painel = fotoNova('painel')
  await aparelho.setOffline(true)
  await fotografar(celular, porta)
  // Closed before the network returns, so this page cannot be the one that uploads 'porta'.
  await celular.close()
  await aparelho.setOffline(false)
  const reaberta = await aparelho.newPage()
  await reaberta.goto('/')
  await chegou(porta)

  await aparelho.setOffline(true)
  await fotografar(reaberta, painel)
  await aparelho.setOffline(false)
  await chegou(painel)

  const armazenamento = { nuvem: await nuvemDe('colaborador') }
  // The last byte is 0xe1 where the queued photo has 0xe0: same path, other content.
  const outros = new Blob([new Uint8Array([0xff, 0xd8, 0xff, 0xe1])])
  await expect(guardarArquivo(referenciaDeArquivo(armazenamento, porta.caminho), outros)).rejects.toThrow(
    'Este arquivo já foi guardado',
  )
})
