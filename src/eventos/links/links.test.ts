/*
 * Exercises the link rules at two levels: the pure functions that compute a new state, and the
 * server function that stores one. The first two tests feed each result into the next call, so the
 * order of their steps matters. The last one runs against a test database and reads back both the
 * stored links and the audit entries they left.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { describe, expect, test } from 'vitest'
import type { RegistroDeAuditoria } from '@/data/trilha/mudanca'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { type LinksDosEventos, linhasDosLinks, mudarLinks, type PedidoDoLink } from './conjuntoDeLinks'
import { comRecusa, comUso, situacaoDoLink, TETO_DE_SALVAMENTOS, type TentativasDoLink } from './tentativasDoLink'

const [A, B] = ['a', 'b'].map(letra => letra.repeat(40)) as [string, string]
const pedir = (pedido: Partial<PedidoDoLink>): PedidoDoLink => ({
  acao: 'gerar',
  motivo: 'campanha nova',
  quem: { uid: 'u1', nome: 'Rosa' },
  agora: '2026-10-01T10:00:00.000Z',
  ...pedido,
})

// The tests of this block go through fazer, which stores a successful change in config and hands
// back its aviso. A refused request returns its reason and leaves config as it was, so the next
// step starts from the last accepted state.
describe('os links de um tipo', () => {
  let config: LinksDosEventos = {}
  const fazer = (pedido: Partial<PedidoDoLink>) => {
    const feita = mudarLinks(config, 'cadastro', pedir(pedido))
    if (!feita.ok) return feita.motivo
    config = { ...config, cadastro: feita.mudanca }
    return feita.aviso
  }
  test('o que circula continua valendo até ser revogado, e volta a ser o atual se não houver outro', () => {
    expect(fazer({ acao: 'criar', tokenNovo: A })).toBe('Link criado.')
    // A is already the current link, so creating is refused and the message points to generating
    // instead.
    expect(fazer({ acao: 'criar', tokenNovo: B })).toContain('Gerar link novo')
    expect(fazer({ tokenNovo: B })).toContain('O anterior continua valendo')
    expect(config.cadastro).toMatchObject({ atual: B, outros: [A] })
    // A still works at this point, but it is not promoted: revoking B leaves the type without a
    // current link.
    expect(fazer({ acao: 'revogar', token: B })).toContain('Não há mais um link atual')
    expect(fazer({ acao: 'tornarAtual', token: B })).toContain('Reative-o primeiro')
    expect(fazer({ acao: 'reativar', token: B })).toContain('é o atual')
    // The two refused calls left no entry. Reactivating B while nothing was current wrote two,
    // reativou and then tornouAtual.
    expect(config.cadastro!.historico.map(({ acao }) => acao)).toEqual([
      'criou',
      'gerou',
      'revogou',
      'reativou',
      'tornouAtual',
    ])
    expect(linhasDosLinks(config, 'cadastro').map(l => [l.token, l.situacao])).toEqual([
      [B, 'atual'],
      [A, 'vale'],
    ])
    expect(fazer({ acao: 'revogar', token: A, motivo: ' x ' })).toContain('motivo')
  })
})

test('cinco rostos recusados fecham o link por um tempo; confirmar o rosto zera a conta; há um teto por dia', () => {
  const agora = Date.now()
  let tentativas: TentativasDoLink | null = null
  // The refusals are 1 ms apart, and the fifth reaches the limit, so bloqueadoAte becomes agora +
  // 4 ms + 30 minutes.
  for (let i = 0; i < 5; i++) tentativas = comRecusa(tentativas, agora + i)
  expect(situacaoDoLink(tentativas, true, agora)).toMatchObject({ recusasDeRosto: 5, bloqueadoAte: expect.any(String) })
  // At 31 minutes both the 30-minute window and the block have run out, though nothing was written
  // in between: the situation is worked out from the clock at each reading.
  expect(situacaoDoLink(tentativas, true, agora + 31 * 60_000)).toMatchObject({ recusasDeRosto: 0, bloqueadoAte: null })
  tentativas = comUso(tentativas, 'confirmacoes')
  // Read with the real clock, still inside the 30 minutes, so the block is gone because the
  // confirmation cleared it and not because time passed.
  expect(situacaoDoLink(tentativas, true)).toMatchObject({ bloqueadoAte: null, travadoHoje: false })
  for (let i = 0; i < TETO_DE_SALVAMENTOS; i++) tentativas = comUso(tentativas, 'salvamentos')
  expect(situacaoDoLink(tentativas, true).travadoHoje).toBe(true)
})

test('a trilha conta o que se fez aos links, e não os guarda', async () => {
  const { banco } = (await entrarNoAmbienteDeTeste('Admin')).servidor
  const mudar = noServidor<typeof import('./servidor/mudarLinksPublicos.funcao')>('mudarLinksPublicos')
  // One after the other, so the second call finds the first link already stored.
  for (const motivo of ['abertura', 'campanha nova']) await mudar({ tipo: 'cadastro', acao: 'gerar', motivo })
  const links = await banco.ler<LinksDosEventos>('orgs/alfa/config/eventos_links')
  const entradas = await banco.buscar<RegistroDeAuditoria>('orgs/alfa/logs', {
    filtros: [['docId', '==', 'eventos_links']],
  })
  // The entries are searched as one text, so a token would be found in whatever field it had
  // slipped into.
  const contado = JSON.stringify(entradas)
  expect(entradas).toHaveLength(2)
  expect(contado).toContain('Motivo: campanha nova')
  for (const { token } of linhasDosLinks(links, 'cadastro')) expect(contado).not.toContain(token)
})
