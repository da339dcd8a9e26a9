/*
 * Puts one bill at a time through the choice for the Pix file and checks that it gets in, or the
 * code or reason that keeps it out. Each row alters a pending bill of 100.00 owed to sol, which
 * gets in as it stands. The last test checks the balance of a part-paid bill and the merging of
 * two bills.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import { escolherParaRemessaPix } from './escolherParaRemessaPix'

const CNPJ = '11.222.333/0001-81'
/**
 * The suppliers um and dois share a CNPJ, so a bill known only by that document finds neither. The
 * approval rule belongs to company e2, so only rows with that empresaId can wait for Admin.
 */
const cadastros = {
  fornecedores: [
    {
      id: 'sol',
      nome: 'Sol Ltda',
      nomeFantasia: 'Água do Sol',
      cnpj: '12.ABC.345/01DE-35',
      chavePix: 'pix@sol.example',
    },
    { id: 'um', nome: 'Um', cnpj: CNPJ, banco: '001', agencia: '1', conta: '2' },
    { id: 'dois', nome: 'Dois', cnpj: CNPJ, banco: '001' },
    { id: 'errada', nome: 'Errada', chavePix: '529.982.247-26' },
  ],
  especificas: [
    {
      id: 'r',
      nome: 'R',
      tipo: null,
      empresaId: 'e2',
      centroCustoId: null,
      alcadas: [{ ateCentavos: 1, papel: 'Admin' }],
    },
  ],
  travaPorLimite: new Map([['no-limite', 'Passa do limite.']]),
}
const ASSINADA = { porNome: 'Ana', porUid: 'a', em: '' }
const conta = (campos: object): Despesa => ({
  id: 'd',
  status: 'Pendente',
  valorCentavos: 100_00,
  fornecedorId: 'sol',
  ...campos,
})

// A name finds its supplier despite accents, case and outer spaces: ' AGUA do sol' matches the
// nomeFantasia of sol. With origem rescisao, origemCampo or comissao the name alone is not enough,
// even when it is exact, but a fornecedorId still is.
test.each([
  [{ status: 'Cancelada' }, 'cancelada'],
  [{ status: 'Pago' }, 'ja-paga'],
  [{ remessa: { arquivo: 'a.rem' } }, 'no arquivo a.rem (—)'],
  [{ descontoCentavos: 100_00 }, 'sem-saldo'],
  [
    { termoSemEfeito: '2026-11-05', dataCompetencia: '2026-11-05' },
    'O termo de 05/11/2026 deixou de valer: reabra 11/2026 e cancele esta conta.',
  ],
  [{ empresaId: 'e2', recusaDoPagamento: { ...ASSINADA, motivo: 'Não' } }, 'Recusado por Ana'],
  [{ empresaId: 'e2', aprovacao1: ASSINADA }, 'aguarda aprovação de Admin'],
  [{ empresaId: 'e2', aprovadoPor: 'Ana' }, 'entra'],
  [{ id: 'no-limite' }, 'Passa do limite. Está na fila'],
  [{ fornecedorId: '', fornecedorDocumento: CNPJ }, 'sem-fornecedor'],
  [{ fornecedorId: '', fornecedorDocumento: '12abc34501de35' }, 'entra'],
  [{ fornecedorId: 'apagado', fornecedorNome: ' AGUA do sol' }, 'entra'],
  [{ fornecedorId: '', fornecedorNome: 'Sol Ltda', origem: 'rescisao' }, 'sem-fornecedor'],
  [{ fornecedorId: '', fornecedorNome: 'Sol Ltda', origemCampo: { despesaCampoId: 'g' } }, 'sem-fornecedor'],
  [{ fornecedorId: '', fornecedorNome: 'Sol Ltda', comissao: { vendedorId: 'v' } }, 'sem-fornecedor'],
  [{ fornecedorId: 'sol', fornecedorNome: 'Sol Ltda', origem: 'rescisao' }, 'entra'],
  [{ fornecedorId: 'um' }, 'so-conta-bancaria'],
  [{ fornecedorId: 'dois' }, 'sem-dados-bancarios'],
  [{ fornecedorId: 'errada' }, 'chave-invalida'],
])('%j: %s', (campos, esperado) => {
  const [deFora] = escolherParaRemessaPix([conta(campos)], cadastros).fora
  // Code and reason are joined so that a row can expect a piece of either.
  expect(deFora ? `${deFora.codigo} ${deFora.motivo}` : 'entra').toContain(esperado)
})

test('vai ao banco só o que falta pagar', () => {
  // 100.00 plus the 70.00 still owed here gives 170.00, in one payment because both bills have the
  // same key.
  const emParte = conta({ id: 'b', pagamentos: [{ em: '2026-05-01', valorCentavos: 30_00 }] })
  expect(escolherParaRemessaPix([conta({}), emParte], cadastros)).toMatchObject({
    pagamentos: [{ ids: ['d', 'b'], valorCentavos: 170_00, referencia: '2 TITULOS' }],
    favorecidosAgrupados: 1,
  })
})
