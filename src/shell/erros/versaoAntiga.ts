import { esperar } from '@nuvem/cliente/tarefas'
import { ehDeUmaVersao } from '@/data/aparelho/copias'
import { faltouUmPedaco } from '@/sessao/erros/pedacoQueFaltou'
import { versaoDaPagina, versaoPublicada } from '../sessao/versao'

const PRAZO_MS = 10_000

/** Se faltou porque o servidor já tem outra versão. Enquanto ele não responde, o que se sabe é que a conexão caiu. */
export async function ehVersaoAntiga(erro: unknown): Promise<boolean> {
  if (!faltouUmPedaco(erro)) return false
  const publicada = await Promise.race([versaoPublicada().catch(() => null), esperar(PRAZO_MS)])
  return !!publicada && publicada !== versaoDaPagina()
}

async function esquecerVersaoGuardada(): Promise<void> {
  const registros = (await navigator.serviceWorker?.getRegistrations()) ?? []
  await Promise.allSettled(registros.map(registro => registro.unregister()))
  const guardados = 'caches' in globalThis ? await caches.keys() : []
  await Promise.allSettled(guardados.filter(ehDeUmaVersao).map(nome => caches.delete(nome)))
}

/** Só com o servidor respondendo: sem ele, a cópia guardada é tudo o que este aparelho tem. */
export async function carregarVersaoNova(): Promise<void> {
  await esquecerVersaoGuardada().catch(() => {})
  location.reload()
}
