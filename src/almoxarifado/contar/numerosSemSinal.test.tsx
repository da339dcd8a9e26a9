// @vitest-environment happy-dom

import { setTimeout as esperar } from 'node:timers/promises'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { act, render, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { EnvioDeDocumentos } from '../movimentar/EnvioDeDocumentos'
import { chamarAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import { gravarDeTeste } from '../servidor/paraTestes'
import type { ContagemDoAlmoxarifado } from '../tiposDoMaterial'
import { enviarNumeros, numerosGuardados } from './numerosGuardados'
import { useNumerosDaContagem } from './useNumerosDaContagem'

/**
 * One server and one signed-in page serve all the tests below. A test that enters as someone else
 * goes back through `usarNuvem(pagina.nuvem)`, or later steps would run under the wrong user.
 */
const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
const RAIZ = `orgs/${lerOrgIdAtual()}`
// An empty `grade` gives each item a single line with `tamanho` null, so a full count has two
// lines: `bota`, then `luva`.
await servidor.banco.gravar(`${RAIZ}/almox_itens/bota`, { nome: 'Bota', grade: [] })
await servidor.banco.gravar(`${RAIZ}/almox_itens/luva`, { nome: 'Luva', grade: [] })

const lerContagem = async (id: string) =>
  (await servidor.banco.ler<ContagemDoAlmoxarifado>(`${RAIZ}/almox_contagens/${id}`))!
const abrirContagem = async () => {
  const { id } = await chamarAlmoxarifado({ acao: 'contagemAbrir', localId: 'central', escopo: 'Tudo', itemIds: [] })
  return lerContagem(id)
}
const contados = async (id: string) =>
  Object.fromEntries((await lerContagem(id)).linhas.map(({ itemId, contado }) => [itemId, contado]))

/** Digita sem sinal e fecha a página. */
async function contarSemSinal(contagem: ContagemDoAlmoxarifado, contado: number) {
  // Rejects with a TypeError, as a browser's fetch does when the network is down, so the failure
  // is taken for lack of signal and the numbers are kept.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  const tela = renderHook(() => useNumerosDaContagem(contagem))
  act(() => {
    for (const linha of contagem.linhas) tela.result.current.digitar(linha, contado)
  })
  await act(() => expect(tela.result.current.salvar()).rejects.toThrow())
  expect(tela.result.current.falha).toContain('esperam neste aparelho')
  tela.unmount()
  // Sends go through a queue, so waiting for this one also waits for any earlier attempt. Without
  // it, a send still pending could run after the real fetch returns and deliver the numbers too
  // early.
  await expect(enviarNumeros(contagem.id)).rejects.toThrow()
  vi.unstubAllGlobals()
}

test('o que se contou sem sinal sobrevive à página fechada, e não desfaz o que outro contou depois', async () => {
  const contagem = await abrirContagem()
  await contarSemSinal(contagem, 7)
  await entrarNoTeste(servidor, 'RH')
  // The storage key includes the user's uid, so another person on the same device does not see
  // these numbers.
  expect(numerosGuardados(contagem.id)).toEqual({})
  // This 5 is entered after the 7 was typed offline, though it reaches the server first.
  const linhas = [{ itemId: 'luva', tamanho: null, contado: 5 }]
  await chamarAlmoxarifado({ acao: 'contagemSalvar', contagemId: contagem.id, linhas })

  usarNuvem(pagina.nuvem)
  const { result } = renderHook(() => useNumerosDaContagem(contagem))
  // A freshly mounted hook shows the stored numbers over the count it was given, still marked as
  // unsaved.
  expect(result.current.linhas).toMatchObject([
    { contado: 7, aSalvar: true },
    { contado: 7, aSalvar: true },
  ])
  await act(() => result.current.salvar())
  expect(result.current.porSalvar).toBe(0)
  // Each number travels with its age in `haMs`, so order follows the time of typing and not of
  // arrival: `luva` keeps the later 5, while `bota`, which nobody else counted, takes the 7.
  expect(await contados(contagem.id)).toEqual({ bota: 7, luva: 5 })
  expect(numerosGuardados(contagem.id)).toEqual({})
})

test('o que sai da prateleira enquanto o número está a caminho não passa por sobra', async () => {
  await gravarDeTeste({ tipo: 'entrada', linhas: [{ itemId: 'bota', tamanho: null, quantidade: 10 }] })
  const contagem = await abrirContagem()
  // Taken before the stub is installed, because the replacement forwards to it and would otherwise
  // call itself.
  const { fetch } = globalThis
  vi.stubGlobal('fetch', async (...pedido: Parameters<typeof fetch>) => {
    if (String(pedido[1]?.body).includes('contagemSalvar')) {
      // The pause puts a clear gap between typing and the withdrawal. Ten were typed with 10 on
      // the shelf, and 2 leave before the save arrives. Compared with the 8 left by then, the
      // count would show a false surplus of 2; compared with the moment of typing, the delta is 0.
      await esperar(20)
      await gravarDeTeste({
        tipo: 'saida',
        destino: { tipo: 'setor', nome: 'Recepção' },
        linhas: [{ itemId: 'bota', tamanho: null, quantidade: 2 }],
      })
    }
    return fetch(...pedido)
  })
  const { result } = renderHook(() => useNumerosDaContagem(contagem))
  act(() => result.current.digitar(contagem.linhas[0]!, 10))
  await act(() => result.current.salvar())
  vi.unstubAllGlobals()

  await chamarAlmoxarifado({ acao: 'contagemConcluir', contagemId: contagem.id })
  await entrarNoTeste(servidor, 'Admin')
  // The empty object accepts any content for the `luva` line, which was not counted, but still
  // requires it to be there.
  expect(await chamarAlmoxarifado({ acao: 'contagemDiferencas', contagemId: contagem.id })).toMatchObject({
    linhas: [{ itemId: 'bota', delta: 0 }, {}],
  })
  usarNuvem(pagina.nuvem)
})

test('os números de uma contagem que já se encerrou não somem calados', async () => {
  const contagem = await abrirContagem()
  await contarSemSinal(contagem, 3)
  // Changed straight in the database, so the device does not hear of it and still holds two
  // numbers for a closed count.
  await servidor.banco.atualizar(`${RAIZ}/almox_contagens/${contagem.id}`, { estado: 'cancelada' })
  // Quem contou já está noutra tela quando o sinal volta.
  const { findByText } = render(
    <ProvedorDeAvisos>
      <EnvioDeDocumentos />
    </ProvedorDeAvisos>,
    { wrapper: AuthProvider },
  )
  // The refusal is neither lack of network nor a server failure, and the count is no longer open,
  // so both numbers are dropped and reported.
  await findByText(`A contagem ${contagem.numero} se encerrou antes: 2 números deste aparelho não entraram.`)
  expect(numerosGuardados(contagem.id)).toEqual({})
})
