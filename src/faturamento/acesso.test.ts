/*
 * Checks the access rules by attempting real writes and reads against a test server, signed in as
 * one role at a time. The server's own handle seeds the contracts once, at load, and the table's
 * rows and the later tests share them. Each row puts its target into a known starting state, makes
 * one change as the role, and compares the outcome with what the row expects: success, the general
 * refusal, or a fragment of a specific message. The last two tests cover what one row cannot say:
 * a profile with narrowed permissions, and a field hidden from some readers.
 */
import {
  apagarDocumento,
  atualizarDocumento,
  documentoPorCaminho,
  gravarDocumento,
  lerDocumento,
} from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'

/**
 * Awaited at the top level, so the server is open and the contracts below are stored before the
 * first test runs.
 */
const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
// The plain contract behind ABERTA and FIM. Its clienteId 'c' has to match theirs, since a record
// created with another client is refused, as the row with 'outro' shows.
await servidor.banco.gravar(`${RAIZ}/contratos/k`, { clienteId: 'c', empresaId: 'e' })
await servidor.banco.gravar(`${RAIZ}/contratos/findo`, { clienteId: 'c', empresaId: 'e' })
await servidor.banco.gravar(`${RAIZ}/contratos/passou`, { clienteId: 'c', empresaId: 'e' })
// The change of client has to be an update over the first write: stored at once with 'novo', the
// contract would hold no trace of 'c'. From 2026-06 on it belongs to 'novo', so a measurement
// naming 'c' passes for 2026-05 and is refused for 2026-06.
await servidor.banco.atualizar(`${RAIZ}/contratos/passou`, { clienteId: 'novo', valeDesde: '2026-06-01' })
// Starts on 12 May, so it covers 20 of the 31 days of 2026-05. CONTADA and FECHAR are built on
// that count.
await servidor.banco.gravar(`${RAIZ}/contratos/meio`, { clienteId: 'c', empresaId: 'e', vigenciaInicio: '2026-05-12' })

/**
 * Keeps the amounts consistent with each other over a fixed gross of 100: retendo(11) gives 11
 * withheld, 89 net and a credit of 11.
 */
const retendo = (valorCentavos: number) => ({
  brutoCentavos: 100,
  totalRetidoCentavos: valorCentavos,
  liquidoCentavos: 100 - valorCentavos,
  creditoInssCentavos: valorCentavos,
  itens: [{ valorCentavos }],
})
/**
 * Of the 100 cents, 11 are withheld and 80 received, so 9 remain, exactly the discount one row
 * tries to write. A reported retention of 20 would complete the 100 and one of 19 would stop at
 * 99; both are refused together with 'Paga'.
 */
const FATURA = { status: 'Emitida', valorCentavos: 100, retencoes: retendo(11), recebimentos: [{ valorCentavos: 80 }] }
/**
 * A credit already marked as used. Taking the mark away needs a reason: the rows refuse ' não '
 * and accept 'engano'.
 */
const COMPENSADA = { ...FATURA, retencoes: { ...retendo(11), creditoCompensadoEm: '2026-03-01' } }
/**
 * Has retencoesInformadas but no retencoes. The rows let the credit be marked as used there, yet
 * neither its amounts changed nor the whole object removed.
 */
const SO_INFORMADA = {
  status: 'Emitida',
  valorCentavos: 100,
  dataEmissao: somarMeses(hoje(), -3),
  retencoesInformadas: retendo(11),
}
/**
 * Dated back from today, so the cases don't age with the calendar: marking the credit passes at 3
 * months and is refused at 0 and at 63.
 */
const emitidaHa = (meses: number) => ({ ...FATURA, dataEmissao: somarMeses(hoje(), -meses) })
const MARCA = { 'retencoes.creditoCompensadoEm': hoje() }
const ABERTA = { contratoId: 'k', clienteId: 'c', status: 'Aberta' }
/**
 * Carries valores because a measurement can't close without them. It has no competencia, so the
 * comparison with the contract's days doesn't apply and ABERTA can become this.
 */
const FECHADA = { ...ABERTA, status: 'Fechada', valores: { liquidoCentavos: 1 } }
/**
 * Counts the whole month, 31 shifts, for a contract that covers 20 days of it, and has no
 * montadaCom to say what it was counted from. Closing it as it stands is refused; with 200 cents
 * and 20 days recorded there, it closes.
 */
const CONTADA = {
  ...ABERTA,
  contratoId: 'meio',
  competencia: '2026-05',
  postos: [{ postoId: 'p', valorMensalCentavos: 200, turnosPrevistos: 31, turnosCobertos: 20 }],
}
/**
 * 200 cents for 20 of 31 days is 129.03, hence 129.
 */
const FECHAR = { status: 'Fechada', valores: { liquidoCentavos: 129 } }
/**
 * porUid is the Financeiro user's, and an ending must carry the uid of whoever writes it. That is
 * why the same record is refused when the Admin creates it.
 */
const FIM = { contratoId: 'k', clienteId: 'c', porUid: servidor.uids.Financeiro }

const DO_FINDO = { ...FIM, contratoId: 'findo' }
// Gives 'findo' a last day of service. With it stored, another 'notificado' for this contract is
// refused, while a 'revertido' still passes.
await servidor.banco.gravar(`${RAIZ}/contratos_encerramentos/findo`, {
  ...DO_FINDO,
  tipo: 'concluido',
  dataEfeito: '2026-05-31',
  quando: '2026-06-01',
})

const CREDITO = 'O crédito desta retenção mudou'

type Campos = Record<string, unknown> | null

// Sem `antes`, cria; sem `mudanca`, apaga.
test.each<[passa: boolean | string, PapelDeTeste, caminho: string, antes: Campos, mudanca: Campos]>([
  [false, 'Admin', 'faturas/f', null, FATURA],
  [false, 'Admin', 'faturas/f', FATURA, null],
  [false, 'Admin', 'faturas/f', FATURA, { descontoCentavos: 9 }],
  [false, 'Admin', 'faturas/f', FATURA, { status: 'Paga' }],
  [false, 'Admin', 'faturas/f', FATURA, { retencoes: retendo(20) }],
  [true, 'Financeiro', 'faturas/f', emitidaHa(3), { ...MARCA, anexoUrl: 'x' }],
  [CREDITO, 'Financeiro', 'faturas/f', emitidaHa(0), MARCA],
  [CREDITO, 'Financeiro', 'faturas/f', emitidaHa(63), MARCA],
  [CREDITO, 'Financeiro', 'faturas/f', emitidaHa(3), { 'retencoes.creditoCompensadoEm': 'ontem' }],
  [CREDITO, 'Financeiro', 'faturas/f', { ...emitidaHa(3), status: 'Cancelada' }, MARCA],
  [
    CREDITO,
    'Financeiro',
    'faturas/f',
    COMPENSADA,
    { retencoes: { ...retendo(11), compensacaoDesfeitaMotivo: ' não ' } },
  ],
  [true, 'Financeiro', 'faturas/f', COMPENSADA, { retencoes: { ...retendo(11), compensacaoDesfeitaMotivo: 'engano' } }],
  [false, 'RH', 'faturas/f', FATURA, { anexoUrl: 'x' }],
  [false, 'Financeiro', 'faturas/f', FATURA, { retencoesInformadas: retendo(20), status: 'Paga' }],
  [false, 'Financeiro', 'faturas/f', SO_INFORMADA, { retencoesInformadas: retendo(90) }],
  [false, 'Financeiro', 'faturas/f', SO_INFORMADA, { retencoesInformadas: null }],
  [true, 'Financeiro', 'faturas/f', SO_INFORMADA, { 'retencoesInformadas.creditoCompensadoEm': '2026-03-01' }],
  [false, 'Financeiro', 'faturas/f', FATURA, { retencoesInformadas: retendo(19), status: 'Paga' }],
  [false, 'Financeiro', 'faturas/f', FATURA, { retencoesInformadas: { ...retendo(1), liquidoCentavos: 0 } }],
  [true, 'Operacional', 'contratos/x', { numero: '1' }, { funcoes: [] }],
  [false, 'Operacional', 'contratos/x', { numero: '1' }, { valorMensalCentavos: 1 }],
  [false, 'Admin', 'contratos/x', { numero: '1' }, null],
  [false, 'Admin', 'contratos/x', { aditivos: [{ id: 'a' }] }, { aditivos: [] }],
  [true, 'Financeiro', 'contratos_documentos/x', null, FIM],
  [false, 'Operacional', 'contratos_documentos/x', null, FIM],
  [false, 'Admin', 'contratos_documentos/x', FIM, { arquivoUrl: 'outro' }],
  [false, 'Admin', 'contratos_documentos/x', FIM, null],
  [true, 'Financeiro', 'contratos_encerramentos/x', null, FIM],
  [false, 'Admin', 'contratos_encerramentos/x', null, FIM],
  [
    'já se encerrou',
    'Financeiro',
    'contratos_encerramentos/x',
    null,
    { ...DO_FINDO, tipo: 'notificado', quando: '2026-06-02' },
  ],
  [true, 'Financeiro', 'contratos_encerramentos/x', null, { ...DO_FINDO, tipo: 'revertido' }],
  [true, 'Financeiro', 'medicoes/m', null, ABERTA],
  [false, 'Financeiro', 'medicoes/m', null, { ...ABERTA, clienteId: 'outro' }],
  [true, 'Financeiro', 'medicoes/m', null, { ...ABERTA, contratoId: 'passou', competencia: '2026-05' }],
  [false, 'Financeiro', 'medicoes/m', null, { ...ABERTA, contratoId: 'passou', competencia: '2026-06' }],
  [true, 'Financeiro', 'medicoes/m', ABERTA, FECHADA],
  ['apure a medição de novo', 'Financeiro', 'medicoes/m', CONTADA, FECHAR],
  [true, 'Financeiro', 'medicoes/m', { ...CONTADA, montadaCom: { valorCentavos: 200, dias: 20 } }, FECHAR],
  [false, 'Admin', 'medicoes/m', ABERTA, { status: 'Faturada' }],
  ['Esta medição já está fechada', 'Admin', 'medicoes/m', FECHADA, { 'valores.liquidoCentavos': 2 }],
  [true, 'Financeiro', 'medicoes/m', FECHADA, { atesto: { token: 't' } }],
  ['Esta medição já está fechada', 'Admin', 'medicoes/m', FECHADA, { atesto: { token: 't', atestadoEm: 'hoje' } }],
  [true, 'Financeiro', 'config/faturamento', {}, { auditoria: { ligada: true } }],
  [false, 'Financeiro', 'config/faturamento', {}, { alcada: { desconto: 1 } }],
  [false, 'Admin', 'config/faturamento', { fechamento: { fechadoAte: '2026-01' } }, null],
  [false, 'Financeiro', 'config/servicos_fiscais', {}, { confirmacoes: { a: true } }],
  [false, 'Admin', 'empresas/x', {}, { certificadoFiscal: { validoAte: '2099-01-01' } }],
])('%s: %s em %s, de %j para %j', async (passa, papel, caminho, antes, mudanca) => {
  const semGatilhos = servidor.banco.semGatilhos()
  // Rows reuse the same paths, so a null antes has to delete what an earlier row left, or the
  // attempt would not be a creation. An empty object is truthy and counts as an existing document,
  // as in the config rows.
  await (antes ? semGatilhos.gravar(`${RAIZ}/${caminho}`, antes) : semGatilhos.apagar(`${RAIZ}/${caminho}`))
  const alvo = documentoPorCaminho((await entrarNoTeste(servidor, papel)).banco, RAIZ, caminho)
  // A null mudanca deletes; otherwise antes decides between updating and creating.
  const tentativa = mudanca ? (antes ? atualizarDocumento : gravarDocumento)(alvo, mudanca) : apagarDocumento(alvo)
  // Both outcomes become text so that one assertion serves every row. A false row expects the
  // general refusal, so it also fails when the rule refuses with a message of its own.
  expect(
    await tentativa.then(
      () => 'passou',
      erro => erro.message,
    ),
  ).toContain(typeof passa === 'string' ? passa : passa ? 'passou' : 'Seu acesso não permite')
})

// Ending a contract creates a record, yet it is allowed here with inserir off and editar on,
// because that collection asks atorPodeAcompanhar instead of atorPodeMudar.
test('quem só edita os contratos também os encerra', async () => {
  const perfil = `${RAIZ}/usuarios/${servidor.uids.Financeiro}`
  await servidor.banco.mesclar(perfil, { permissoes: { acoes: { inserir: false, editar: true, excluir: false } } })
  // Registered before the attempt, so the shared Financeiro profile is restored even if the write
  // fails; the next test signs in with that same user.
  onTestFinished(async () => {
    await servidor.banco.atualizar(perfil, { permissoes: {} })
  })
  const { banco } = await entrarNoTeste(servidor, 'Financeiro')
  // Needs no expect: a refused write rejects, and the rejection fails the test.
  await gravarDocumento(documentoPorCaminho(banco, RAIZ, 'contratos_encerramentos/dele'), FIM)
  await servidor.banco.apagar(`${RAIZ}/contratos_encerramentos/dele`)
})

test('quem recolhe os bens lê quando o contrato acaba, e não por quê', async () => {
  await servidor.banco.gravar(`${RAIZ}/contratos_encerramentos/fim`, { ...FIM, motivo: 'perda-licitacao' })
  const ler = async (papel: PapelDeTeste) => {
    const { banco } = await entrarNoTeste(servidor, papel)
    return (await lerDocumento(documentoPorCaminho(banco, RAIZ, 'contratos_encerramentos/fim'))).data()
  }
  // Shows that the reason is stored and readable by someone, so its absence below comes from the
  // hiding and not from the data.
  expect(await ler('Financeiro')).toHaveProperty('motivo')
  const operacional = await ler('Operacional')
  // Proves the record did reach this role; without it, a missing document could pass for a hidden
  // field.
  expect(operacional).toHaveProperty('contratoId')
  expect(operacional).not.toHaveProperty('motivo')
})
