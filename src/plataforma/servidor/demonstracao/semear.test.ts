/*
 * Seeds a real test server and reads back what was stored, with the generator replaced by a stub
 * that hands over ready-made parts. The first three tests share that server and all write into the
 * environment alfa, so each uses its own collections or ids. The last one never touches the
 * server: it compares the source tree with the console's table of modules.
 */
import { readdirSync } from 'node:fs'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import type { Trabalhos } from '@nuvem/servidor/trabalhos/trabalhos'
import { expect, test } from 'vitest'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import type { DocumentoDeExemplo } from '@/data/demonstracao/partes'
import { MODULOS_DA_DEMONSTRACAO } from '@/plataforma/exemplos/modulosDaDemonstracao'
import type { ParteGerada } from './gerarDemonstracao.trabalho'
import { semearDemonstracao } from './semear'

const servidor = await abrirServidorDosTestes()

/** No lugar do gerador: entrega estas partes, uma depois da outra. */
const queEntregam = (...partes: ParteGerada[]) =>
  ({
    // Awaiting aoReceber makes each part finish writing before the next begins; the tests on
    // merging and on failures depend on that order.
    fazer: async (_nome: string, _entrada: unknown, { aoReceber }: { aoReceber: (d: unknown) => Promise<void> }) => {
      for (const parte of partes) await aoReceber(parte)
    },
  }) as unknown as Trabalhos

test('as fotos de um registro ficam onde ele as cita, e a que tem campo abre num <img>', async () => {
  // Full storage paths, because photos are stored under the path they carry, without the orgs
  // prefix that semearDemonstracao adds to files made of lines.
  const caminhos = ['porta', 'painel'].map(nome => `orgs/alfa/vistorias/ana/v1/${nome}.jpg`) as [string, string]
  const bytes = fotoDeExemplo('porta')
  const vistoria: DocumentoDeExemplo = {
    colecao: 'vistorias',
    id: 'v1',
    dados: { fotoPainel: caminhos[1] },
    arquivo: [
      { caminho: caminhos[0], bytes, campo: 'capaUrl' },
      { caminho: caminhos[1], bytes },
    ],
  }
  // Covers both ways to cite a photo: capaUrl is filled in by the seeding because that photo has a
  // campo, while fotoPainel is a path already present in dados.
  const trabalhos = queEntregam({ modulo: 'frota', documentos: [vistoria] })
  await semearDemonstracao({ ...servidor, trabalhos }, 'alfa', '2027-01-04')

  const { capaUrl, fotoPainel } = (await servidor.banco.ler<Record<string, string>>('orgs/alfa/vistorias/v1'))!
  const resposta = await fetch(servidor.endereco + capaUrl)
  // The path ends in .jpg, yet image/png is expected: the type served must not follow the name.
  expect(resposta.headers.get('content-type')).toBe('image/png')
  expect(new Uint8Array(await resposta.arrayBuffer())).toEqual(new Uint8Array(bytes))
  expect(await servidor.arquivos.ler(fotoPainel!)).toMatchObject({ tamanho: bytes.length })
})

test('a sala que completa o registro de outra não o muda a partir de hoje', async () => {
  const ficha = (dados: object): DocumentoDeExemplo => ({ colecao: 'funcionarios', id: 'ana', dados: { ...dados } })
  const trabalhos = queEntregam(
    { modulo: 'cadastro', documentos: [ficha({ nome: 'Ana', vinculo: 'CLT' })] },
    { modulo: 'folha', documentos: [ficha({ adicionalPericulosidade: true })] },
  )
  await semearDemonstracao({ ...servidor, trabalhos }, 'alfa', '2027-01-04')
  const guardada = await servidor.banco.ler('orgs/alfa/funcionarios/ana')
  expect(guardada).toMatchObject({ adicionalPericulosidade: true })
  // Both parts merge into the same document. The second must add its field without leaving an
  // earlier version behind, which valeDesde: SEMPRE ensures.
  expect(guardada).not.toHaveProperty('anteriores')
})

test('o módulo que falha, ou que dependia dele, não segura os outros', async () => {
  const veiculo = (id: string): DocumentoDeExemplo => ({ colecao: 'veiculos', id, dados: { placa: id } })
  const trabalhos = queEntregam(
    { modulo: 'frota', documentos: [veiculo('a'), veiculo('b')] },
    { modulo: 'frota', documentos: [], pulado: 'frota/multas precisa dos exemplos de ponto' },
    { modulo: 'ponto', documentos: [veiculo('um id torto')] },
    { modulo: 'vendas', documentos: [veiculo('c')] },
  )
  // The two frota parts share one entry: 2 documents plus 0, with pulado added by the second. For
  // ponto the count stays 0, since it only grows after a successful write, so the total is 2 + 0 +
  // 1 = 3.
  expect(await semearDemonstracao({ ...servidor, trabalhos }, 'alfa', '2027-01-04')).toEqual({
    modulos: [
      { modulo: 'frota', documentos: 2, pulado: 'frota/multas precisa dos exemplos de ponto' },
      { modulo: 'ponto', documentos: 0, erro: expect.any(String) },
      { modulo: 'vendas', documentos: 1 },
    ],
    total: 3,
  })
})

test('toda sala com exemplos tem nome no console', () => {
  // The path is relative to the working directory, so this must run from the project root. The
  // first segment is the room: ponto/x/demonstracao.ts gives ponto.
  const salas = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter(arquivo => arquivo.endsWith('/demonstracao.ts'))
    .map(arquivo => arquivo.split('/')[0]!)
  expect([...new Set(salas)].filter(sala => !Object.hasOwn(MODULOS_DA_DEMONSTRACAO, sala))).toEqual([])
})
