import { lerFalha } from '@/sessao/erros/falha'

/** Como cada navegador diz que um pedaço do sistema não veio: quase sempre, porque a versão dele saiu do ar. */
const PEDACO_QUE_NAO_VEIO =
  /dynamically imported module|importing a module script failed|unable to preload css|loading (?:css )?chunk|valid javascript mime type/i

export const ehVersaoAntiga = (erro: unknown): boolean => PEDACO_QUE_NAO_VEIO.test(lerFalha(erro).frase)

async function esquecerVersaoGuardada(): Promise<void> {
  const registros = (await navigator.serviceWorker?.getRegistrations()) ?? []
  await Promise.allSettled(registros.map(registro => registro.unregister()))
  const guardados = 'caches' in globalThis ? await caches.keys() : []
  await Promise.allSettled(guardados.map(nome => caches.delete(nome)))
}

/** Só com o servidor respondendo: sem ele, a cópia guardada é tudo o que este aparelho tem. */
export async function carregarVersaoNova(): Promise<void> {
  await esquecerVersaoGuardada().catch(() => {})
  location.reload()
}
