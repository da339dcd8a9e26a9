/*
 * Exercises the rules for adjustment requests as plain functions, with no server: which requests
 * validarPedidoDeAjuste refuses, what it hands back when it accepts, and which replies
 * recusaDaResposta lets through in a given situation. The first two tables spread their changes
 * over one valid base request, so a result can only come from the fields the row overrides.
 */
import { expect, test } from 'vitest'
import { chavesDoAlcance, recusaDaResposta, rotuloDoQueSePede, validarPedidoDeAjuste } from './pedidoDeAjuste'
import type { AtoDoContador, SituacaoDaSolicitacaoDeAjuste, SolicitacaoDeAjuste } from './solicitacao'

const PEDIDO = { empresaId: ' sul ', chave: 'retencao.sofre.iss', valorSugerido: 'Sim', motivo: 'O cliente vai reter.' }

// The first row breaks both the company and the motive but expects the company message, so that
// check has to come first. `constructor` is a name plain objects inherit, so a bare property
// lookup would find it. The padded motive has 14 letters once trimmed, one short of the minimum.
test.each([
  [{ empresaId: '__sul__', motivo: '' }, 'Escolha a empresa'],
  [{ chave: 'constructor' }, 'Esta informação não é cuidada'],
  [{ chave: 'cnpj.inventada' }, 'Esta informação não é cuidada'],
  [{ tela: 'x'.repeat(81) }, 'O nome da tela'],
  [{ valorSugerido: 5 }, 'Diga qual valor'],
  [{ valorSugerido: 'x'.repeat(201) }, 'passa de 200 letras'],
  [{ motivo: ` ${'x'.repeat(14)} ` }, 'pelo menos 15 letras'],
  [{ motivo: 'x'.repeat(1001) }, 'passa de 1000 letras'],
  [{ motivo: 'É o caso do 529.982.247-25.' }, 'Tire o CPF'],
  [{ valorSugerido: '52998224725' }, 'Tire o CPF'],
])('recusa %j', (campos, erro) =>
  expect(validarPedidoDeAjuste({ ...PEDIDO, ...campos }, rotuloDoQueSePede)).toEqual({
    ok: false,
    erro: expect.stringContaining(erro),
  }),
)

// A CPF has eleven digits; these values have ten and fourteen. The expected `sul` also pins the
// trimming of `' sul '`.
test.each(['5299822472', '11222333000181'])('%s não é um CPF', valorSugerido =>
  expect(validarPedidoDeAjuste({ ...PEDIDO, valorSugerido }, rotuloDoQueSePede)).toMatchObject({
    pedido: { empresaId: 'sul' },
    rotulo: 'O tomador retém o ISS',
  }),
)

test('cada informação é oferecida uma vez, mesmo que preencha dois campos', () =>
  expect(chavesDoAlcance('empresas').filter(({ rotulo }) => rotulo === 'Regime tributário')).toHaveLength(1))

// An undefined act stands for a reply from the requester, and a null result means the reply is
// allowed.
test.each<[SituacaoDaSolicitacaoDeAjuste, AtoDoContador | undefined, string | null]>([
  ['aberta', 'perguntar', null],
  ['aberta', undefined, 'Agora é a vez do contador.'],
  ['aguardando_quem_pediu', undefined, null],
  ['aguardando_quem_pediu', 'perguntar', 'Agora é a vez de quem pediu.'],
  // Quem pediu pode já não estar na empresa.
  ['aguardando_quem_pediu', 'recusar', null],
  ['recusada', 'recusar', 'Este pedido já foi encerrado.'],
])('pedido em "%s", ato "%s": %s', (situacao, acao, problema) =>
  expect(recusaDaResposta({ situacao } as SolicitacaoDeAjuste, acao, 'Sem resposta há um mês.')).toBe(problema),
)
