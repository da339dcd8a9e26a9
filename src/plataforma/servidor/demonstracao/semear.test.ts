import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import type { Trabalhos } from '@nuvem/servidor/trabalhos/trabalhos'
import { expect, test } from 'vitest'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import type { DocumentoDeExemplo } from '@/data/demonstracao/partes'
import { semearDemonstracao } from './semear'

const servidor = await abrirServidorDosTestes()

test('as fotos de um registro ficam onde ele as cita, e a que tem campo abre num <img>', async () => {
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
  const trabalhos = {
    fazer: async (_nome: string, _entrada: unknown, { aoReceber }: { aoReceber: (d: unknown) => Promise<void> }) => {
      await aoReceber([vistoria])
      return [{ modulo: 'frota', documentos: 1 }]
    },
  } as unknown as Trabalhos
  await semearDemonstracao({ ...servidor, trabalhos }, 'alfa', '2027-01-04')

  const { capaUrl, fotoPainel } = (await servidor.banco.ler<Record<string, string>>('orgs/alfa/vistorias/v1'))!
  const resposta = await fetch(servidor.endereco + capaUrl)
  expect(resposta.headers.get('content-type')).toBe('image/png')
  expect(new Uint8Array(await resposta.arrayBuffer())).toEqual(new Uint8Array(bytes))
  expect(await servidor.arquivos.ler(fotoPainel!)).toMatchObject({ tamanho: bytes.length })
})
