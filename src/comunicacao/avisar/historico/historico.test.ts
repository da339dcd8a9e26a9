/*
 * Checks how stored e-mails and queue items become history rows: their situation, reason, origin,
 * recipient and order. The cases start from two complete records and override only the fields
 * under test.
 */
import { expect, test } from 'vitest'
import type { ItemDaFilaWhatsApp } from '../../tipos'
import type { EmailEnviado } from '../tipos'
import { linhaDoEmail, linhaDoWhatsApp, linhasDoHistorico } from './linhasDoHistorico'

const EMAIL: EmailEnviado = {
  id: '1',
  aviso: 'operacoes.relogio-parado',
  motivo: 'relogio:7',
  area: 'operacoes',
  assunto: 'Relógio parado',
  para: 'ana@alfa.example',
  de: 'geral@alfa.example',
  em: '2027-01-04T10:00:00Z',
  ok: true,
}
const ITEM: ItemDaFilaWhatsApp = {
  id: '1',
  aviso: 'assinaturas.link',
  item: 'assinaturas_link',
  estado: 'enviado',
  envio: 'transacional',
  nomeContato: 'Ana',
  telefone: '5521987654321',
  chave: '552187654321',
  criadoEm: '2027-01-04T09:00:00Z',
}

// The sent case carries an old erro on purpose: a row that is ok must not show a reason. The
// refused case expects the classified wording, not the server's raw text.
test.each([
  ['saiu', { erro: 'velho' }, 'ok', undefined],
  ['desligado', { ok: false, bloqueado: true as const, erro: 'está desligado' }, 'bloqueado', /desligado/],
  ['recusado', { ok: false, erro: '535 5.7.8 Authentication failed' }, 'falha', /usuário ou a senha/],
  ['sem explicação', { ok: false }, 'falha', undefined],
])('o e-mail que foi %s', (_, dados, situacao, motivo) => {
  const linha = linhaDoEmail({ ...EMAIL, ...dados })
  expect(linha.situacao).toBe(situacao)
  if (motivo) expect(linha.motivo).toMatch(motivo)
  else expect(linha.motivo).toBeUndefined()
})

test.each([
  ['fatura:123', 'eventos-financeiro', 'Fatura 123'],
  ['conviteEvento:9', 'eventos', 'Evento'],
  ['cadastro_prestador:9', 'prestadores', 'Prestador'],
])('o que causou a carta "%s"', (motivo, tela, rotulo) => {
  expect(linhaDoEmail({ ...EMAIL, motivo }).origem).toEqual({ tela, rotulo })
})

// The same reason goes in each time, and only the sent item has to lose it. 'saindo' has no entry
// in the state table and so checks the fallback to 'pendente'.
test.each([
  ['saindo', 'pendente', 'espera'],
  ['sem-destino', 'falha', 'espera'],
  ['enviado', 'ok', undefined],
] as const)('a mensagem da fila que está "%s"', (estado, situacao, motivo) => {
  const linha = linhaDoWhatsApp({ ...ITEM, estado, motivo: 'espera' })
  expect([linha.situacao, linha.motivo]).toEqual([situacao, motivo])
  expect(linha.para).toBe('Ana · (21) 98765-4321')
})

test('o histórico junta os dois canais, do mais novo ao mais antigo, desde o começo pedido', () => {
  const velho = { ...EMAIL, id: '2', em: '2027-01-01T10:00:00Z' }
  // The older e-mail falls before the start and disappears. The other was sent an hour after the
  // queue item was created, so it comes first. Both records have id '1', and the prefixes tell
  // them apart.
  expect(linhasDoHistorico([EMAIL, velho], [ITEM], '2027-01-02').map(({ id }) => id)).toEqual(['e-1', 'w-1'])
})
