/*
 * Checks how a round reconciles the demands already alive with what is due now: which are opened,
 * updated or closed, and with what reason. The viva and rodada builders give a default in which
 * one open demand about c1 has nothing due behind it, and each case overrides just what it is
 * about. Dates are fixed, so days can be counted exactly.
 */
import { expect, test } from 'vitest'
import { reguasPorId } from '../reguas'
import type { CobrancaDoGestor } from '../tipos'
import { acertarCobrancas, type Rodada } from './acertarCobrancas'
import { type ItemAchado, reunirAchado } from './achados'

const HOJE = '2027-03-20'
const FIM = 'comercial.contratos-terminando'
const VENCIDO = 'comercial.contratos-vencidos'
const viva = (dados: Partial<CobrancaDoGestor> = {}) =>
  ({
    id: 'a',
    reguaId: FIM,
    destinatarioUid: 'ana',
    situacao: 'aberta',
    desde: '2027-03-10',
    itens: [{ texto: 'Contrato 1', chave: 'c1' }],
    ...dados,
  }) as CobrancaDoGestor
const rodada = (dados: Partial<Rodada>): Rodada => ({
  hoje: HOJE,
  agora: `${HOJE}T10:00:00Z`,
  vivas: [viva()],
  devidas: [],
  lidas: new Set([FIM, VENCIDO]),
  desligadas: new Set(),
  // False means the person sees the rule and finds nothing in it; null would mean they can't see
  // it, and gives another reason.
  achaAlgo: () => false,
  reguasDoRegistro: new Map(),
  foraDaJanela: new Set(),
  ...dados,
})

// Nothing is due in these rows, so the reason comes from the rest of the round. A switched-off
// rule closes its demand even when unread; in the last row an unread source leaves it untouched.
test.each<[string, Partial<Rodada>, [string, string][]]>([
  ['sumiu', {}, [['resolvida', 'regua-nao-acha-mais']]],
  ['a régua foi desligada', { desligadas: new Set([FIM]), lidas: new Set() }, [['encerrada', 'regra-desligada']]],
  ['a pessoa já não a vê', { achaAlgo: () => null }, [['encerrada', 'perdeu-acesso']]],
  ['é de outra pessoa', { achaAlgo: () => true }, [['encerrada', 'outro-responsavel']]],
  ['virou outra', { reguasDoRegistro: new Map([['c1', new Set([VENCIDO])]]) }, [['encerrada', 'mudou-de-regua']]],
  ['o dia passou', { foraDaJanela: new Set(['c1']) }, [['encerrada', 'saiu-da-janela']]],
  ['a fonte não se leu', { lidas: new Set([VENCIDO]) }, []],
])('quando %s, a cobrança fecha com o motivo', (_, dados, fins) =>
  expect(
    acertarCobrancas(rodada(dados)).fechar.map(({ campos }) => [campos.situacao, campos.motivoEncerramento]),
  ).toEqual(fins),
)

test('a que continua guarda o dia em que começou e o que se respondeu; a cópia fecha', () => {
  const item: ItemAchado = { reguaId: FIM, texto: 'Contrato 1: termina logo.', gravidade: 'medio', valorCentavos: 5 }
  const regua = reguasPorId.get(FIM)!
  const devidas = ['ana', 'bia'].map(uid => ({ regua, uid, achado: reunirAchado([item, { ...item, texto: 'Outro' }]) }))
  const { abrir, atualizar, fechar } = acertarCobrancas(rodada({ devidas, vivas: [viva(), viva({ id: 'b' })] }))
  // From the 10th to the 20th are 10 days, and 5 + 5 cents make 10. The items carry no day of
  // their own, so the demand's desde stands.
  expect(atualizar).toMatchObject([{ id: 'a', campos: { diasEmAberto: 10, desde: '2027-03-10', valorCentavos: 10 } }])
  // An update leaves the state out, so a dismissed demand isn't reopened by it.
  expect(atualizar[0]!.campos).not.toHaveProperty('situacao')
  expect(abrir).toMatchObject([{ destinatarioUid: 'bia', situacao: 'aberta', diasEmAberto: 0 }])
  // Demand b has the same rule and person as a, which already took the items.
  expect(fechar).toMatchObject([{ id: 'b', campos: { motivoEncerramento: 'duplicada' } }])
})

test('dispensar cala só o que a cobrança dizia; resolvido aquilo, o que apareceu depois é outra', () => {
  const regua = reguasPorId.get(FIM)!
  const item = (chave: string): ItemAchado => ({ reguaId: FIM, chave, texto: `${chave} termina.`, gravidade: 'medio' })
  // Returns the keys opened, the keys updated and the ids closed, in that order.
  const acertar = (situacao: CobrancaDoGestor['situacao'], ...chaves: string[]) => {
    const devidas = [{ regua, uid: 'ana', achado: reunirAchado(chaves.map(item)) }]
    const { abrir, atualizar, fechar } = acertarCobrancas(rodada({ devidas, vivas: [viva({ situacao })] }))
    const ditas = (campos: Partial<CobrancaDoGestor>) => campos.itens!.map(({ chave }) => chave)
    return [abrir.map(ditas), atualizar.map(({ campos }) => ditas(campos)), fechar.map(({ id }) => id)]
  }
  expect(acertar('dispensada', 'c1')).toEqual([[], [['c1']], []])
  // The dismissed demand keeps c1, and c2, which it never mentioned, opens another.
  expect(acertar('dispensada', 'c1', 'c2')).toEqual([[['c2']], [['c1']], []])
  expect(acertar('dispensada', 'c2')).toEqual([[['c2']], [], ['a']])
  // An open demand takes in the new item instead.
  expect(acertar('aberta', 'c1', 'c2')).toEqual([[], [['c1', 'c2']], []])
  expect(acertar('aberta', 'c2')).toEqual([[['c2']], [], ['a']])
})

test('de uma cobrança que não guarda todos os itens, a dispensa cala os que havia, e não o que começou depois', () => {
  const regua = reguasPorId.get(FIM)!
  const item = (chave: string, desde: string): ItemAchado => ({
    reguaId: FIM,
    chave,
    desde,
    texto: chave,
    gravidade: 'medio',
  })
  const achado = reunirAchado([item('c1', '2027-03-10'), item('c30', '2027-03-12'), item('novo', HOJE)])
  // With maisItens at 1 the stored keys are incomplete, so the day decides: c30, pending since the
  // 12th, precedes the dismissal on the 15th and stays silent, while novo, from the 20th, is
  // opened.
  const vivas = [viva({ situacao: 'dispensada', maisItens: 1, dispensadaEm: '2027-03-15T10:00:00Z' })]
  const { abrir } = acertarCobrancas(rodada({ devidas: [{ regua, uid: 'ana', achado }], vivas }))
  expect(abrir.map(({ itens }) => itens)).toEqual([[{ texto: 'novo', chave: 'novo' }]])
})
