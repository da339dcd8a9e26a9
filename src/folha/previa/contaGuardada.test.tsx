// @vitest-environment happy-dom

import type { Assinante } from '@nuvem/cliente/escuta'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import type { Vista } from '@nuvem/cliente/vista'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { useAuth } from '@/sessao/contexto'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { calcularMes } from '../calculo/calcularMes'
import { checkupDoMes } from './checkupDoMes'
import { usePrevia } from './usePrevia'

// setTimeout stays real, so moving the clock forward does not set off the ten-minute timeout that
// drops the kept conta. shouldAdvanceTime lets the faked Date and intervals go on with real time,
// so interval polling still works.
vi.useFakeTimers({
  toFake: ['Date', 'setInterval', 'clearInterval'],
  shouldAdvanceTime: true,
  now: new Date('2026-11-26T15:00:00Z'),
})
afterAll(() => vi.useRealTimers())
afterEach(cleanup)

/**
 * One server serves the whole run: after the first test Ana stays at 3200_00 centavos, and the
 * turno written by the second stays too.
 */
const { banco, ...servidor } = await abrirServidorDosTestes()
const gravar = (caminho: string, dados: object) => banco.mesclar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
const darSalario = (nome: string, salarioCentavos: number) => gravar(`funcionarios/${nome}`, { salarioCentavos })

await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
for (const nome of ['Ana', 'Bia']) {
  await gravar(`funcionarios/${nome}`, { nome, status: 'Ativo', empresaId: 'e1', admissao: '2024-01-10' })
  await darSalario(nome, 3000_00)
}

/**
 * Holds usePrevia back until there is an ator: useContaGuardada looks for a kept conta only on its
 * first render, and without an ator it would begin afresh.
 */
const ComQuemEntrou = ({ children }: { children: ReactNode }) => useAuth().ator && children
const dentro = ({ children }: { children: ReactNode }) => (
  <AuthProvider>
    <ComQuemEntrou>{children}</ComQuemEntrou>
  </AuthProvider>
)

/** A tela, aberta até o fim do que `ver` faz nela. */
async function abrir(ver: (pessoas: () => Pessoas) => Promise<unknown> = async () => {}) {
  const { result, unmount } = renderHook(() => usePrevia('2026-11', ''), { wrapper: dentro })
  // Gives an empty list while the month is loading or has no checkup, so waiting for length 2
  // means waiting for both finished contas.
  const pessoas = () => {
    const { previa } = result.current ?? {}
    return previa?.checkup && !previa.carregando ? previa.pessoas : []
  }
  await waitFor(() => expect(pessoas()).toHaveLength(2))
  await ver(pessoas)
  const vistas = pessoas()
  // Unmounting is what hands the conta over to be kept, so the next abrir by the same person can
  // find it.
  unmount()
  return vistas
}
type Pessoas = NonNullable<ReturnType<typeof usePrevia>['previa']>['pessoas']

const salarios = (pessoas: Pessoas) => pessoas.map(({ r }) => r.salarioBase)
const entrar = (papel: PapelDeTeste) => entrarNoTeste({ banco, ...servidor }, papel)

test('quem volta minutos depois só espera pela conta de quem um colega mudou entretanto', async () => {
  await entrar('RH')
  const [ana, bia] = await abrir(async pessoas => {
    await darSalario('Ana', 3100_00)
    await waitFor(() => expect(salarios(pessoas())).toEqual([3100_00, 3000_00]))
  })
  // As leituras que ninguém ouve já teriam sido largadas.
  act(() => void vi.advanceTimersByTime(3 * 60_000))
  await darSalario('Ana', 3200_00)
  const deVolta = await abrir()
  expect(salarios(deVolta)).toEqual([3200_00, 3000_00])
  expect(deVolta[0]).not.toBe(ana)
  // toBe compares identity: the same object means Bia was not calculated again, which equal values
  // alone would not show.
  expect(deVolta[1]).toBe(bia)
})

test('quem volta sem que nada tenha mudado vê o mesmo mês; o que só muda as conferências confere-se de novo', async () => {
  await entrar('RH')
  async function conferir(...chaves: string[]) {
    const { result, unmount } = renderHook(() => usePrevia('2026-11', ''), { wrapper: dentro })
    // With no chaves this is arrayContaining([]), which accepts any list, so conferir() waits only
    // for the finished checkup.
    const ressalvas = expect.arrayContaining(chaves.map(chave => expect.objectContaining({ chave })))
    await waitFor(() => expect(result.current?.previa).toMatchObject({ carregando: false, checkup: { ressalvas } }))
    const { checkup, contexto } = result.current.previa!
    unmount()
    return { checkup: checkup!, deNovo: await checkupDoMes(contexto, await calcularMes(contexto)) }
  }
  const { checkup } = await conferir()
  expect((await conferir()).checkup).toBe(checkup)
  await gravar('turnos/t', {
    origem: 'avulso',
    data: '2026-11-10',
    funcionarioId: 'Ana',
    funcionarioNome: 'Ana',
    cobre: { funcionarioId: 'Bia' },
    coberturaDoRelogio: { situacao: 'a_confirmar' },
  })
  // Waits for the new ressalva itself, as a finished checkup alone could still be the one from
  // before the turno.
  const depois = await conferir('coberturas-a-confirmar')
  expect(depois.checkup.ressalvas).toEqual(depois.deNovo.ressalvas)
})

test.each(['funcionarios', 'pontos_do_mes'])(
  'com %s por atualizar, o mês continua à vista e não se fecha nem exporta',
  async colecao => {
    const { nuvem } = await entrar('RH')
    // Taken before spyOn replaces it, so the mock can call the real one, with nuvem as its this.
    const { assinar } = nuvem
    const vistas = new Map<Assinante, Vista>()
    vi.spyOn(nuvem, 'assinar').mockImplementation((consulta, assinante) => {
      const aoVer = (vista: Vista) => {
        vistas.set(assinante, vista)
        return assinante.aoVer(vista)
      }
      return assinar.call(
        nuvem,
        consulta,
        consulta.colecao.endsWith(`/${colecao}`) ? { ...assinante, aoVer } : assinante,
      )
    })
    const dizer = (atrasada: boolean) =>
      act(() => {
        // Replays the last vista of each wrapped assinante with just atrasada changed, then runs
        // the function aoVer may hand back.
        for (const [assinante, vista] of vistas) assinante.aoVer({ ...vista, atrasada })?.()
      })
    const { result } = renderHook(() => usePrevia('2026-11', ''), { wrapper: dentro })
    // One argument sets both expectations: null asks for carregando false, while a matcher is
    // truthy and asks for true. Both people must be there either way.
    const previaCom = (erro: unknown) =>
      waitFor(() => expect(result.current.previa).toMatchObject({ pessoas: [{}, {}], carregando: !!erro, erro }))
    await previaCom(null)
    dizer(true)
    await previaCom(expect.stringMatching(/^O servidor /))
    dizer(false)
    await previaCom(null)
  },
)

test('a conta de uma pessoa não passa para quem entra depois dela', async () => {
  const pagina = await entrar('RH')
  const antes = await abrir()
  await pagina.nuvem.autenticacao.sair()
  await pagina.nuvem.autenticacao.entrar(servidor.emailDe('Admin'), 'senha-de-teste')
  const depois = await abrir()
  expect(depois).toEqual(antes)
  // Admin sees equal figures in different objects: the uid is part of dono, so the conta kept for
  // RH does not match.
  for (const [i, pessoa] of depois.entries()) expect(pessoa).not.toBe(antes[i])
})
