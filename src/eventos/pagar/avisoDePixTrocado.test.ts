import { expect, test, vi } from 'vitest'
import { avisoDePixTrocado, perguntarDasChavesTrocadas, perguntarDasTrocasNaFicha } from './avisoDePixTrocado'

const pedirConfirmacao = vi.hoisted(() => vi.fn(async (_: object) => false))
vi.mock('@/data/ui/janelas/perguntas', () => ({ pedirConfirmacao }))

test('antes de pagar, diz uma vez cada pessoa que trocou a chave PIX há pouco: oito, e quantas mais', async () => {
  const nomes = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h', 'i', 'j', 'a', '']
  await avisoDePixTrocado(nomes, 'Gerar a remessa assim mesmo')
  await perguntarDasChavesTrocadas(nomes)
  const lista = '\n• a\n• b\n• c\n• d\n• e\n• f\n• g\n• h\n\n…e mais 2.'
  expect(pedirConfirmacao.mock.calls).toMatchObject([
    [
      {
        titulo: '10 pessoas trocaram a chave PIX há pouco',
        mensagem: `Trocaram a chave PIX pelo link nos últimos 15 dias:${lista}`,
      },
    ],
    [
      {
        titulo: '10 chaves PIX trocadas há pouco',
        mensagem: `Estas pessoas trocaram a chave PIX pelo link nos últimos 15 dias:${lista}`,
      },
    ],
  ])
  expect(await perguntarDasChavesTrocadas([''])).toBe(true)
})

test('também a chave que a equipe trocou na ficha se confirma, com quem a trocou e quando', async () => {
  pedirConfirmacao.mockClear()
  const trocada = (dias: number) => ({
    prestador: {
      id: 'r',
      nome: 'Rui',
      pixTrocadoNaFicha: { em: new Date(Date.now() - dias * 86_400_000).toISOString(), por: 'Marta' },
    },
  })
  expect(await perguntarDasTrocasNaFicha([trocada(16), { prestador: undefined }], 'Gerar')).toBe(true)
  expect(await perguntarDasTrocasNaFicha([trocada(1), trocada(16)], 'Gerar')).toBe(false)
  expect(pedirConfirmacao.mock.calls).toMatchObject([[{ mensagem: expect.stringMatching(/• Rui: .+, por Marta$/) }]])
})
