import { fork } from 'node:child_process'
import { once } from 'node:events'
import { fileURLToPath } from 'node:url'
import { afterAll, describe, expect, onTestFinished, test, vi } from 'vitest'
import { Instante } from '../../comum/valores'
import { Trabalhos } from './trabalhos'
import {
  type Abrir,
  type AbrirDepressa,
  type AbrirMuito,
  type Adiar,
  type Cair,
  type Contar,
  type Desistir,
  type Ocupar,
  type Recusar,
  trabalhosDeTeste,
} from './trabalhosDeTeste'

const aqui = new Trabalhos(trabalhosDeTeste)
const LINHA = new URL('./linhaDeTeste.mjs', import.meta.url)
const emLinhas = new Trabalhos({}, LINHA)
afterAll(() => emLinhas.fechar())

describe.each([
  ['neste processo', aqui],
  ['em outra linha', emLinhas],
])('%s', (_, trabalhos) => {
  test('instantes e bytes chegam inteiros, na ida e na volta', async () => {
    const entrada = { em: Instante.deMillis(1), bytes: Uint8Array.of(1, 2, 3) }
    expect(await trabalhos.fazer<Adiar>('adiar', entrada)).toEqual({ em: Instante.deMillis(2), soma: 6 })
  })

  test('as partes vêm na ordem, e cada uma espera que a anterior esteja tratada', async () => {
    const vistas: string[] = []
    const aoReceber = async (n: number) => {
      vistas.push(`chega ${n}`)
      await new Promise(seguir => setTimeout(seguir, 5))
      vistas.push(`tratada ${n}`)
    }
    expect(await trabalhos.fazer<Contar>('contar', 3, { aoReceber })).toBe(3)
    expect(vistas).toEqual(['chega 1', 'tratada 1', 'chega 2', 'tratada 2', 'chega 3', 'tratada 3'])
  })

  test('quem não consegue tratar uma parte para o trabalho', async () => {
    const aoReceber = (n: number) => {
      if (n === 2) throw new Error('sem espaço')
    }
    await expect(trabalhos.fazer<Contar>('contar', 1e9, { aoReceber })).rejects.toThrow('sem espaço')
  })

  test('quem falha depois de entregar uma parte só o diz com ela tratada', async () => {
    let tratada = false
    const aoReceber = async () => {
      await new Promise(seguir => setTimeout(seguir, 20))
      tratada = true
    }
    await expect(trabalhos.fazer<Desistir>('desistir', null, { aoReceber })).rejects.toThrow('Não deu.')
    expect(tratada).toBe(true)
  })

  test('uma recusa volta com o código, a frase e os detalhes', async () => {
    await expect(trabalhos.fazer<Recusar>('recusar', null)).rejects.toMatchObject({
      code: 'failed-precondition',
      message: 'Falta o certificado.',
      details: { falta: 'certificado' },
    })
    await expect(trabalhos.fazer<Recusar>('outro', null)).rejects.toMatchObject({ code: 'not-found' })
  })
})

test('uma conta parada no meio e uma linha que cai só levam o seu trabalho', async () => {
  const parada = new AbortController()
  const semFim = emLinhas.fazer<Ocupar>('ocupar', 1e9, { sinal: parada.signal })
  const outro = emLinhas.fazer<Ocupar>('ocupar', 200)
  await expect(emLinhas.fazer<Cair>('cair', null)).rejects.toMatchObject({ code: 'internal' })
  parada.abort(new Error('desistiu'))
  await expect(semFim).rejects.toThrow('desistiu')
  expect(await outro).toBe(200)
  expect(await emLinhas.fazer<Ocupar>('ocupar', 1)).toBe(1)
})

test('um arquivo de fora que pede memória ou tempo sem fim só leva o seu trabalho, e a linha volta', async () => {
  const arquivo = { em: Instante.deMillis(1), bytes: Uint8Array.of(1, 2, 3) }
  expect(await emLinhas.fazer<Abrir>('abrir', arquivo)).toEqual(arquivo)
  const outro = emLinhas.fazer<Ocupar>('ocupar', 500)
  expect(await emLinhas.fazer<Abrir>('abrir', { ...arquivo, enche: true })).toBeNull()
  await expect(emLinhas.fazer<AbrirDepressa>('abrirDepressa', 1e9)).rejects.toThrow('Este arquivo não se lê.')
  expect(await outro).toBe(500)
  expect(await emLinhas.fazer<Abrir>('abrir', arquivo)).toEqual(arquivo)
})

test('o processo à parte que ainda se abria quando o servidor acabou não fica para sempre', async () => {
  const processo = fork(fileURLToPath(LINHA), ['1024'], { execArgv: [] })
  processo.disconnect()
  expect(await once(processo, 'exit')).toEqual([null, 'SIGKILL'])
})

test('quem precisa de mais memória do que os outros tem-na toda', async () => {
  expect(await emLinhas.fazer<AbrirMuito>('abrirMuito', null)).toBe(8)
})

test('de uma conta repartida, a parte que falha para as outras, ainda enquanto se entregam', async () => {
  expect(await emLinhas.fazerEmPartes<Ocupar>('ocupar', [3, 1, 2])).toEqual([3, 1, 2])
  const queNaoPassa = (() => {}) as unknown as number
  await expect(emLinhas.fazerEmPartes<Ocupar>('ocupar', [queNaoPassa, 1e9, 1e9])).rejects.toThrow('cloned')
  await expect(emLinhas.fazerEmPartes<Cair>('cair', [null, null])).rejects.toMatchObject({ code: 'internal' })
  expect(await emLinhas.fazer<Ocupar>('ocupar', 1)).toBe(1)
})

test('uma linha que nem chega a abrir só falha a quem a pediu', async () => {
  const semLinhas = new Trabalhos({}, new URL('https://nao-e-um-arquivo/'))
  await expect(semLinhas.fazer<Ocupar>('ocupar', 1)).rejects.toThrow()
})

test('quem pede muito não segura quem pede pouco', async () => {
  const parada = new AbortController()
  const semFim = Array.from({ length: 3 * emLinhas.aoMesmoTempo }, () =>
    emLinhas.fazer<Ocupar>('ocupar', 1e9, { ambiente: 'alfa', sinal: parada.signal }),
  )
  expect(await emLinhas.fazer<Ocupar>('ocupar', 1, { ambiente: 'beta' })).toBe(1)
  parada.abort()
  expect((await Promise.allSettled(semFim)).every(({ status }) => status === 'rejected')).toBe(true)
})

test('quem manda arquivos de fora faz um de cada vez, e o escritório não espera por ninguém de fora', async () => {
  const doEscritorio = () => emLinhas.fazer<Ocupar>('ocupar', 1, { ambiente: 'alfa' })
  await Promise.all([doEscritorio(), emLinhas.fazer<Ocupar>('ocupar', 1)])
  const vistas: string[] = []
  const deAna = (arquivo: string) => {
    const aoReceber = async () => {
      vistas.push(arquivo)
      await new Promise(seguir => setTimeout(seguir, 20))
    }
    return emLinhas.fazer<Contar>('contar', 2, { ambiente: 'alfa', deFora: 'ana', aoReceber })
  }
  await Promise.all([deAna('um'), deAna('outro')])
  expect(vistas).toEqual(['um', 'um', 'outro', 'outro'])

  const parada = new AbortController()
  const lentos = Array.from({ length: 10 }, (_, i) =>
    emLinhas.fazer<Ocupar>('ocupar', 1e9, { ambiente: 'alfa', deFora: `pessoa ${i}`, sinal: parada.signal }),
  )
  expect(await doEscritorio()).toBe(1)
  parada.abort()
  expect((await Promise.allSettled(lentos)).every(({ status }) => status === 'rejected')).toBe(true)
})

test('numa máquina pequena, os arquivos que alguém de fora manda seguidos não passam à frente de mais ninguém', async () => {
  vi.resetModules()
  vi.doMock('node:os', async original => ({ ...(await original<object>()), availableParallelism: () => 2 }))
  const emDuas = new (await import('./trabalhos')).Trabalhos({}, LINHA)
  onTestFinished(() => emDuas.fechar())
  const folha = emDuas.fazer<Ocupar>('ocupar', 1e9, { ambiente: 'alfa' }).catch(() => 'parada')
  const acabaram: string[] = []
  const pedir = async (ambiente: string, deFora?: string) => {
    await emDuas.fazer<Ocupar>('ocupar', 1, { ambiente, deFora })
    acabaram.push(deFora ?? ambiente)
  }
  const seguidos = ['ana', 'ana', 'ana', 'bia'].map(quem => pedir('alfa', quem))
  await Promise.all([...seguidos, pedir('beta')])
  expect(acabaram).toEqual(['beta', 'ana', 'bia', 'ana', 'ana'])
  await emDuas.fechar()
  expect(await folha).toBe('parada')
})
