/*
 * Runs four different sends through the same sequence: an attempt whose response is lost, a retry,
 * and a deliberate repeat. Test servers for mail, WhatsApp and the application start first,
 * followed by the records that the sends need. A case supplies an Ato, whose fazer performs the
 * send and whose quantos counts what really went out at the receiving end. The counts are what
 * matter: the screen's view of success or failure cannot show a duplicate.
 */
import { entrarComo, perderRespostas } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import { chamarAlmoxarifado } from '@/almoxarifado/saldos/chamarAlmoxarifado'
import { enviarPeloWhatsApp } from '@/comunicacao/atender/chamadas'
import { abrirPlataformaDeTeste, ligarNumeroDeTeste } from '@/comunicacao/atender/servidor/paraTestes'
import { chaveDaConversa } from '@/comunicacao/conversas/telefone'
import { acaoDoSuporte } from '@/comunicacao/suporte/acaoDoSuporte'
import { enviarAnexoDoSuporte } from '@/comunicacao/suporte/anexos'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { pdfParaEnvio } from '@/data/pdf/pdfParaEnvio'
import { mandarFaturaAoCliente } from '@/faturamento/cobrar/envio/mandarAoCliente'
import type { Fatura } from '@/faturamento/tipos'
import { ligarAmbiente } from '@/sessao/ambiente'

/* O servidor faz o que se pediu, e a resposta perde-se no caminho: quem está na tela lê que falhou, e aperta outra vez. */

vi.mock('@/data/pdf/pdfParaEnvio')
// Cada PDF é outro: leva a hora a que se montou.
vi.mocked(pdfParaEnvio).mockImplementation(async () => new Blob([`%PDF-1.4\n${performance.now()}\n%%EOF`]))

/**
 * The mail server and the platform must be open before the application server, which receives
 * their variables when it starts.
 */
const smtp = await abrirSmtpDeTeste()
const plataforma = await abrirPlataformaDeTeste()
const servidor = await abrirServidorDosTestes({ variaveis: { ...smtp.variaveis, ...plataforma.variaveis } })
const admin = await entrarComo(servidor, 'Admin')
afterAll(() => Promise.all([admin.fechar(), smtp.fechar(), plataforma.fechar()]))
ligarAmbiente(AMBIENTE_DE_TESTE)

const { banco, uids } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
const FATURA = {
  id: 'f',
  numero: '7',
  status: 'Emitida',
  clienteId: 'c',
  competencia: '2026-05',
  valorCentavos: 1000_00,
}
await guardar('clientes/c', { nome: 'Aurora', email: 'sindico@aurora.example' })
await guardar('faturas/f', FATURA)
await guardar('almox_itens/radio', { nome: 'Rádio', ativo: true })
await ligarNumeroDeTeste(servidor, AMBIENTE_DE_TESTE, [])
const TELEFONE = '5521987654321'
await guardar(`wa_conversas/${chaveDaConversa(TELEFONE)}`, {
  telefone: TELEFONE,
  janelaClienteEm: agoraEmISO(),
  visivelPara: [],
})
/**
 * Opened once for the whole run, because the support case needs an existing pedidoId to answer.
 */
const { pedidoId } = await acaoDoSuporte({
  ...{ acao: 'abrir', chave: 'pedido-1', assunto: 'O espelho não abre', categoria: 'erro', urgencia: 'normal' },
  ...{ texto: 'Desde hoje cedo.', anexos: [] },
})
const foto = new File([new Uint8Array([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])], 'tela.png')

interface Ato {
  /**
   * Must reject when the send appears to have failed, and must be callable again with the same
   * content.
   */
  fazer: () => Promise<unknown>
  /**
   * Has to start from zero for its own kind of send, since the test compares absolute totals.
   */
  quantos: () => number | Promise<number>
}
const cadastros = { clientes: [], empresas: [], contas: [], hoje: hoje(), uid: uids.Admin }

test.each<[string, Ato]>([
  [
    'a resposta ao suporte',
    {
      async fazer() {
        // The photo is uploaded again on each attempt, so a retry repeats both steps and not just
        // the answer.
        const anexos = [await enviarAnexoDoSuporte(foto, uids.Admin)]
        await acaoDoSuporte({ acao: 'responder', pedidoId, texto: 'Continua.', anexos })
      },
      // Leaves out the message that opened the request: two stored messages mean one answer.
      quantos: async () => (await banco.contar('suporte_mensagens')) - 1,
    },
  ],
  [
    'a contagem do estoque',
    {
      fazer: () => chamarAlmoxarifado({ acao: 'contagemAbrir', localId: 'central', escopo: 'Tudo', itemIds: [] }),
      quantos: () => banco.contar(`${RAIZ}/almox_contagens`),
    },
  ],
  [
    'a mensagem do WhatsApp',
    {
      fazer: () =>
        enviarPeloWhatsApp({ orgId: AMBIENTE_DE_TESTE, telefone: TELEFONE, texto: 'A caminho.', tipo: 'texto' }),
      quantos: () => plataforma.mandadas.length,
    },
  ],
  [
    'a fatura por e-mail',
    {
      async fazer() {
        const { ok, texto } = await mandarFaturaAoCliente(FATURA as Fatura, cadastros)
        // This function reports failure in its result instead of throwing, so the text is rethrown
        // for the test to match.
        if (!ok) throw new Error(texto)
      },
      quantos: () => smtp.cartas.length,
    },
  ],
])('%s sai uma vez; pedida outra vez de propósito, sai outra', async (_, { fazer, quantos }) => {
  // From here the first attempt reaches the server but its response does not come back. Nothing is
  // reset by hand before the retry, which is expected to succeed.
  perderRespostas()
  await expect(fazer()).rejects.toThrow(/internet/)
  await fazer()
  // Two calls, one send: the retry was recognised as the same request. For the invoice that holds
  // although the PDF bytes differ between attempts.
  expect(await quantos()).toBe(1)
  // The arguments are unchanged, but the previous call was answered, so this one counts as a new
  // request and the total goes from 1 to 2.
  await fazer()
  expect(await quantos()).toBe(2)
})
