import { afterAll, vi } from 'vitest'
import { abrirServidor } from '@/servidor'
import { criarAmbiente, criarPessoa } from '@/sessao/servidor/ambientes'
import type { PapelBase, PerfilDeUsuario } from '@/sessao/tipos'
import type { SessaoAberta } from '../comum/rotas'
import type { Ajustes } from './ajustes'
import type { Servidor } from './servidor'

export const AMBIENTE_DE_TESTE = 'alfa'
export const SENHA_DE_TESTE = 'senha-de-teste'

const VINCULOS: Record<Exclude<PapelBase, 'Admin' | 'Dispositivo'>, Partial<PerfilDeUsuario>> = {
  RH: {},
  Financeiro: {},
  Operacional: {},
  Cliente: { clienteId: 'cliente-1' },
  Colaborador: { funcionarioId: 'pessoa-1' },
}

export type PapelDeTeste = 'Admin' | keyof typeof VINCULOS

export interface ServidorDeTeste extends Servidor {
  /** O endereço com que entra a pessoa de cada papel; a senha é sempre `SENHA_DE_TESTE`. */
  emailDe: (papel: PapelDeTeste) => string
  uids: Readonly<Record<PapelDeTeste, string>>
  entrar: (papel: PapelDeTeste) => Promise<SessaoAberta>
}

/** O servidor de verdade neste processo, na memória, com um ambiente e uma pessoa de cada papel. */
export async function abrirServidorDeTeste(ajustes: Partial<Ajustes> = {}): Promise<ServidorDeTeste> {
  // A página simulada de um teste de tela tem outro endereço, como a do aplicativo do aparelho.
  const origens = globalThis.location ? [location.origin] : []
  const servidor = await abrirServidor({ porta: 0, memoria: true, registro: 'calado', origens, ...ajustes })
  const emailDe = (papel: PapelDeTeste) => `${papel.toLowerCase()}@${AMBIENTE_DE_TESTE}.example`
  const conta = (papel: PapelDeTeste) => ({ nome: papel, email: emailDe(papel), senha: SENHA_DE_TESTE })
  const admin = await criarAmbiente(servidor, { id: AMBIENTE_DE_TESTE, nome: 'Alfa Serviços' }, conta('Admin'))
  const outros = await Promise.all(
    Object.entries(VINCULOS).map(async ([papel, vinculo]) => {
      const role = papel as keyof typeof VINCULOS
      const { uid } = await criarPessoa(servidor, AMBIENTE_DE_TESTE, { ...conta(role), ...vinculo, role })
      return [role, uid] as const
    }),
  )
  return {
    ...servidor,
    emailDe,
    uids: { Admin: admin.uid, ...Object.fromEntries(outros) } as Record<PapelDeTeste, string>,
    entrar: papel => servidor.contas.entrar(emailDe(papel), SENHA_DE_TESTE, 'teste'),
  }
}

/** O mesmo, para o arquivo de testes inteiro: fecha-se depois do último. */
export async function abrirServidorDosTestes(ajustes?: Partial<Ajustes>): Promise<ServidorDeTeste> {
  const servidor = await abrirServidorDeTeste(ajustes)
  afterAll(() => servidor.fechar())
  return servidor
}

/** Espera que o relógio ande: numa máquina rápida, o que se faz de seguida cabe no mesmo milésimo de segundo. */
export async function outroInstante(): Promise<void> {
  const antes = Date.now()
  while (Date.now() === antes) await new Promise(pronto => setTimeout(pronto, 1))
}

/** O que falhou tenta-se outra vez mais tarde, pelo relógio: adiantado, ninguém espera por ele. */
export async function retomarOsGatilhos({ gatilhos }: Pick<Servidor, 'gatilhos'>, daquiA = 60_000): Promise<void> {
  vi.useFakeTimers({ now: Date.now() + daquiA, toFake: ['Date'] })
  try {
    await gatilhos.retomar()
    await gatilhos.esperar()
  } finally {
    vi.useRealTimers()
  }
}
