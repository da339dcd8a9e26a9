/*
 * Checks what is asked before paying people whose PIX key changed recently, and when nothing is
 * asked. The confirmation window is mocked, so the tests read its wording from the recorded calls.
 */
import { expect, test, vi } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import { confirmarChavesTrocadas } from './avisoDePixTrocado'

/**
 * Hoisted because vi.mock runs before the imports. It answers false, so a true result can only
 * come from not having asked.
 */
const pedirConfirmacao = vi.hoisted(() => vi.fn(async (_: object) => false))
vi.mock('@/data/ui/janelas/perguntas', () => ({ pedirConfirmacao }))

/**
 * Counted back from now, so the cases stay inside or outside the 15 days whenever the tests run.
 */
const ha = (dias: number) => new Date(Date.now() - dias * 86_400_000).toISOString()
const diaria = (nome: string, trocas: object = {}) => ({
  presenca: { prestadorNome: nome },
  prestador: { id: nome, nome, ...trocas } as Prestador,
})
const peloLink = (nome: string) => diaria(nome, { pixAlteradoPeloLink: { em: ha(1) } })
const naFicha = (nome: string, dias: number) => diaria(nome, { pixTrocadoNaFicha: { em: ha(dias), por: 'Marta' } })

test('antes de pagar, diz uma vez cada pessoa que trocou a chave PIX há pouco: oito, e quantas mais', async () => {
  // Twelve entries: the repeated a and the empty name drop out, leaving ten people, eight listed
  // and two in the remainder.
  const diarias = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h', 'i', 'j', 'a', ''].map(peloLink)
  await confirmarChavesTrocadas(diarias, 'noite', 'Gerar a remessa assim mesmo')
  await confirmarChavesTrocadas(diarias, 'lote', 'Gerar o arquivo assim mesmo')
  const lista = '\n• a\n• b\n• c\n• d\n• e\n• f\n• g\n• h\n\n…e mais 2.'
  expect(pedirConfirmacao.mock.calls).toMatchObject([
    [
      {
        titulo: '10 pessoas trocaram a chave PIX há pouco',
        mensagem: `Trocaram a chave PIX pelo link nos últimos 15 dias:${lista}`,
        aviso: 'Se tiver qualquer dúvida sobre a troca, ligue para o telefone ANTIGO antes de pagar.',
      },
    ],
    [
      {
        titulo: '10 chaves PIX trocadas há pouco',
        mensagem: `Estas pessoas trocaram a chave PIX pelo link nos últimos 15 dias:${lista}`,
        aviso: 'Se tiver qualquer dúvida sobre a troca, ligue para o telefone antigo antes de gerar o arquivo.',
      },
    ],
  ])
})

test('a chave que a equipe trocou na ficha confirma-se na mesma pergunta, com quem a trocou e quando', async () => {
  // Clears the calls of the previous test, which would otherwise be counted below.
  pedirConfirmacao.mockClear()
  // Sixteen days is past the limit of 15 and Ana changed nothing, so it goes ahead without a
  // question.
  expect(await confirmarChavesTrocadas([naFicha('Rui', 16), diaria('Ana')], 'lote', 'Gerar')).toBe(true)
  expect(await confirmarChavesTrocadas([peloLink('Ana'), naFicha('Rui', 1)], 'noite', 'Gerar')).toBe(false)
  // A single recorded call, with one change by each route: two keys in the title.
  expect(pedirConfirmacao.mock.calls).toMatchObject([
    [
      {
        titulo: '2 chaves PIX trocadas há pouco',
        mensagem: expect.stringMatching(/• Ana\n\nAlguém .+\n• Rui: .+, por Marta$/),
      },
    ],
  ])
})
