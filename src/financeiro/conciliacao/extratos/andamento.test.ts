/*
 * Checks how a stored statement finds its reconciliation queue and what it then offers, and how
 * lines synchronised from a bank connection become a statement. The cases build small sessions
 * around one stored file and compare only the fields that matter to each, so defaults in the
 * helper can change without touching them.
 */
import { expect, test } from 'vitest'
import type { SessaoDeConciliacao } from '../casar/tipos'
import { acaoDoExtratoGuardado, fonteDoAndamento } from './andamento'
import { extratoDaConexao } from './extratoDaConexao'

const guardado = { contaId: 'c', hash: 'h', nomeArquivo: 'a.ofx', tamanhoBytes: 9 }
/**
 * The id doubles as the time of the last action, so session '2' is more recent than session '1'.
 * By default one of three lines is pending and the session holds the file with hash 'h'.
 */
const sessao = (id: string, estado: string, campos: object = {}) =>
  ({
    id,
    estado,
    contaId: 'c',
    total: 3,
    pendentes: 1,
    ultimaAcaoEm: id,
    arquivos: [{ hash: 'h' }],
    ...campos,
  }) as SessaoDeConciliacao

// Each row gives the sessions and the part of the action expected. Together they fix the
// precedence: an open session wins over a newer closed one, then recency decides, and a session of
// another account or one that excluded the file does not count.
test.each([
  [
    'a aberta vale mais que a recente',
    [sessao('2', 'encerrada'), sessao('1', 'aberta')],
    { tipo: 'continuar', sessaoId: '1' },
  ],
  [
    'sem aberta, a mais recente',
    [sessao('1', 'concluida'), sessao('2', 'encerrada')],
    { sessaoId: '2', podeRetomar: true },
  ],
  ['a concluída não se retoma', [sessao('1', 'concluida')], { tipo: 'ver', podeRetomar: false }],
  [
    'a de outra conta não conta',
    [sessao('1', 'aberta', { contaId: 'x' })],
    { tipo: 'abrir-do-arquivo', juntaNa: null },
  ],
  ['a aberta sem ele o recebe', [sessao('1', 'aberta', { arquivos: [{ hash: 'x' }] })], { juntaNa: '1' }],
  [
    'a fila de que foi excluído',
    [sessao('1', 'encerrada', { arquivos: [{ hash: 'h', excluido: {} }] })],
    { juntaNa: null },
  ],
])('o que um extrato guardado oferece: %s', (_, sessoes, acao) =>
  expect(acaoDoExtratoGuardado(guardado, sessoes)).toMatchObject(acao),
)

test('o arquivo sem resumo acha a fila pelo nome e pelo tamanho, e ela vale mais que a falha', () => {
  // This hash is the key that chaveDoArquivo builds from name and size when a file has no digest:
  // 'a.ofx' with 9 bytes.
  const dele = sessao('1', 'aberta', { arquivos: [{ hash: 'sem-digital:a.ofx:9' }] })
  const falhou = { estado: 'falhou', motivo: 'sem rede' } as const
  // With two of three lines settled the share is 66.67 percent, and the expected 66 shows it is
  // rounded down.
  expect(fonteDoAndamento({ ...guardado, hash: '' }, [dele], falhou)).toMatchObject({
    fonte: 'fila',
    progresso: { porcentagem: 66 },
  })
  // With hash 'h' the key no longer equals the one in the session, so no queue is found and the
  // failure shows through.
  expect(fonteDoAndamento(guardado, [dele], falhou)).toEqual({ fonte: 'falhou', motivo: 'sem rede' })
})

test('do que o banco entregou ficam de fora o saldo e o que sumiu; o saldo digitado não passa por dele', () => {
  const linha = (fitid: string, data: string, memo = 'PIX') => ({ fitid, data, memo, valorCentavos: 1, tipo: '' })
  const saldo = { valorCentavos: 7, em: '2024-03-05', origem: 'api' as const }
  // Out of date order on purpose, with a leading space in the balance memo and one line marked as
  // vanished.
  const vieram = [
    linha('b', '2024-03-04'),
    linha('a', '2024-03-02'),
    linha('s', '2024-03-01', ' SALDO ANTERIOR'),
    { ...linha('x', '2024-03-05'), sumiuEm: 'hoje' },
  ]
  // The vanished line is dated the 5th and the balance line the 1st, yet the period runs from the
  // 2nd to the 4th: dropped lines do not stretch it.
  expect(extratoDaConexao(vieram, { saldo })).toMatchObject({
    transacoes: [{ fitid: 'a' }, { fitid: 'b' }],
    de: '2024-03-02',
    ate: '2024-03-04',
    saldoCentavos: 7,
  })
  // A typed balance is left out and a warning takes its place. The warnings are matched in order:
  // balance lines, vanished lines, missing balance.
  expect(extratoDaConexao(vieram, { saldo: { ...saldo, origem: 'digitado' } })).toMatchObject({
    saldoCentavos: null,
    avisos: ['"SALDO ANTERIOR"', '1 lançamento(s) sumiram', 'não trouxe o saldo'].map(trecho =>
      expect.stringContaining(trecho),
    ),
  })
})
