/*
 * Checks the settings and the connecting of accounts against a test database and SMTP server, with
 * just the confirmation dialog mocked. The tests call the same functions as the screens, then read
 * back the stored documents or the letters received. They share one database and one SMTP server:
 * the config is emptied before each test, while the accepted passwords are set by the tests that
 * need them.
 */
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { CanaisGuardados } from '../canais'
import { avisosPorId } from '../catalogoDeAvisos'
import { normalizarConfigDaComunicacao } from '../configDaComunicacao'
import { enviarAviso } from '../servidor/enviarAviso'
import { remetentePrincipal } from '../tipos'
import { erroDosEnderecos, gravarAjusteDoAviso, ligarAviso } from './ajustesDaCentral'
import { conectarRemetente, errosDoRemetente, type FormularioDoRemetente, removerRemetente } from './conectarRemetente'

vi.mock('@/data/ui/janelas/perguntas', () => ({ pedirConfirmacao: vi.fn() }))

/**
 * Awaited at the top level because FORM needs the port when the module loads.
 */
const smtp = await abrirSmtpDeTeste()
afterAll(smtp.fechar)
const { servidor } = await entrarNoAmbienteDeTeste('Admin', { variaveis: { SAIDA_LIBERADA: '127.0.0.1' } })
const { banco } = servidor
const CONFIG = 'orgs/alfa/config'
/**
 * Read through the normaliser, so the expectations hold for what the program sees, not for the raw
 * document.
 */
const lerCfg = async () => normalizarConfigDaComunicacao(await banco.ler(`${CONFIG}/comunicacao`), null)
const oAviso = (id: string) => avisosPorId.get(id)!

beforeEach(async () => {
  // Clears config alone; documents in config_privada stay.
  for (const { id } of await banco.buscar(CONFIG)) await banco.apagar(`${CONFIG}/${id}`)
})

test('o obrigatório não se desliga; o que tem interruptor próprio só obedece a ele', async () => {
  const vazia = await lerCfg()
  await expect(ligarAviso(oAviso('assinaturas.codigo'), false, vazia, {})).rejects.toThrow(
    'Aviso obrigatório não se desliga.',
  )
  // These two have no switch of their own, so the centre's list holds their state, and the second
  // write must keep the first.
  await ligarAviso(oAviso('operacoes.relogio-parado'), false, vazia, {})
  await ligarAviso(oAviso('operacoes.vagas-de-amanha'), false, vazia, {})
  expect((await lerCfg()).avisos).toEqual({
    'operacoes.relogio-parado': { ligado: false },
    'operacoes.vagas-de-amanha': { ligado: false },
  })

  const doCaixa = oAviso('financeiro.reserva-de-caixa')
  // Both places start turned off: the centre's hold and the notice's own switch. Turning it on
  // must release the first and flip the second, keeping the 3 days beside it.
  await banco.mesclar(`${CONFIG}/comunicacao`, { avisos: { [doCaixa.id]: { ligado: false } } })
  await banco.gravar(`${CONFIG}/alertasFinanceiro`, { reservaDeCaixa: { ativo: false, dias: 3 } })
  await ligarAviso(doCaixa, true, await lerCfg(), {})
  expect(await banco.ler(`${CONFIG}/alertasFinanceiro`)).toMatchObject({ reservaDeCaixa: { ativo: true, dias: 3 } })
  expect((await lerCfg()).avisos[doCaixa.id]).toEqual({ ligado: true })
})

test('"Documento vencendo" liga-se depois de confirmado, e os dias e documentos escolhidos ficam', async () => {
  const aviso = oAviso('pessoas.documento-vencendo')
  const escolhido = { antecedenciaDias: [60], documentos: ['cnv'] }
  await banco.gravar(`${CONFIG}/canais`, { docVencendo: { ...escolhido, ativo: false } })
  const docs = { canais: await banco.ler<object>(`${CONFIG}/canais`) }
  const ligar = async (ligado: boolean, confirma?: boolean) => {
    // When turning off, confirma is undefined, so asking the question would count as a refusal and
    // make the result false. Getting true shows that nobody was asked.
    vi.mocked(pedirConfirmacao).mockResolvedValue(confirma!)
    const feito = await ligarAviso(aviso, ligado, await lerCfg(), docs)
    const guardado = await banco.ler<CanaisGuardados>(`${CONFIG}/canais`)
    // Checked after each call, the refused one included: the chosen days and documents survive.
    expect(guardado?.docVencendo).toMatchObject(escolhido)
    return [feito, guardado?.docVencendo?.ativo]
  }
  // The pair is what ligarAviso returned and what is stored, so a refusal changes neither.
  expect(await ligar(true, false)).toEqual([false, false])
  expect(await ligar(true, true)).toEqual([true, true])
  // The 60 days stored above must reach the dialog, not a default.
  expect(vi.mocked(pedirConfirmacao).mock.lastCall?.[0]).toMatchObject({
    detalhes: expect.arrayContaining([{ rotulo: 'Antecedência', valor: '60 dias' }]),
  })
  expect(await ligar(false)).toEqual([true, false])
})

test('o ajuste de um aviso separa o que todos os ajustes mostram de quem o recebe', async () => {
  const id = 'operacoes.relogio-parado'
  await gravarAjusteDoAviso(id, { remetenteId: 'r', destinatarios: { papeis: ['RH'], emails: ['a@alfa.example'] } })
  // Empty values are a real setting: they have to wipe the earlier sender and both recipient
  // lists.
  await gravarAjusteDoAviso(id, { remetenteId: '', destinatarios: { papeis: [], emails: [] } })
  expect((await lerCfg()).avisos[id]).toEqual({})
  expect(await banco.ler('orgs/alfa/config_privada/comunicacao')).toMatchObject({
    avisos: { [id]: { papeis: [], emails: [] } },
  })
})

test('um endereço pela metade não fica de fora em silêncio', () =>
  expect(['', 'ana', 'ana@alfa.example, bia@', 'ana@alfa.example; bia@alfa.example'].map(erroDosEnderecos)).toEqual([
    '',
    'Nenhum e-mail válido nesse texto.',
    'Não é um e-mail: bia@.',
    '',
  ]))

/**
 * The spaces around the address and inside the password are deliberate: the first must be trimmed,
 * and the second tells the two connecting paths apart.
 */
const FORM: FormularioDoRemetente = {
  provedor: 'outro',
  nome: '',
  email: ' geral@alfa.example ',
  senha: 'abcd efgh',
  usuario: '',
  responderPara: '',
  servidor: '127.0.0.1',
  porta: String(smtp.porta),
  areas: ['operacoes'],
}

test('a senha de app entra sem os espaços na conta principal, e como foi escrita na de uma área', async () => {
  // With usuario blank, the login is the address. The main account is accepted just without the
  // space, the area's just with it.
  smtp.senhas = { 'geral@alfa.example': 'abcdefgh', 'op@alfa.example': 'abcd efgh' }
  expect(errosDoRemetente({ ...FORM, servidor: '' }).servidor).toBe(
    'Este provedor precisa do servidor de saída: abra "Avançado".',
  )
  await conectarRemetente(remetentePrincipal, FORM)
  const id = await conectarRemetente('', { ...FORM, email: 'op@alfa.example' })
  // The area given in the form points to the new id.
  expect(await lerCfg()).toMatchObject({ remetentes: [{ id, email: 'op@alfa.example' }], areas: { operacoes: id } })
  await removerRemetente(id)
  expect((await lerCfg()).remetentes).toEqual([])
  // A removed id can't be connected again as if it were new.
  await expect(conectarRemetente(id, FORM)).rejects.toThrow()
})

test('a conta com um usuário próprio sai do endereço que se escreveu; ao trocar a senha, o resto da ligação fica', async () => {
  const teste = { ambiente: 'alfa', aviso: 'sistema.teste-de-conexao' as const, para: 'ana@cliente.example' }
  // soPor picks the account the letter must leave by, so the login seen by the SMTP server shows
  // which settings were stored.
  const mandarPor = (soPor: string) => enviarAviso(servidor, { ...teste, soPor, carta: { assunto: 'a', texto: 'b' } })
  // Logins that differ from the addresses, to prove that the letter's sender comes from the
  // address and not from the login.
  smtp.senhas = { 'chave-geral': 'um', 'chave-op': 'um' }
  await conectarRemetente(remetentePrincipal, {
    ...FORM,
    senha: 'um',
    usuario: 'chave-geral',
    responderPara: 'sac@alfa.example',
  })
  await mandarPor(remetentePrincipal)
  const daArea = { ...FORM, email: 'op@alfa.example' }
  const id = await conectarRemetente('', { ...daArea, senha: 'um', usuario: 'chave-op' })

  smtp.senhas = { 'chave-op': 'dois', 'novo@alfa.example': 'três' }
  // Just the password is new; the blanks ask the server to keep the stored login, host and port.
  const soASenha = { ...daArea, senha: 'dois', usuario: '', servidor: '', porta: '' }
  expect(errosDoRemetente(soASenha, true).servidor).toBe(false)
  await conectarRemetente(id, soASenha)
  await mandarPor(id)
  // The second letter still logs in as chave-op, which shows that the blank login was kept.
  expect(smtp.cartas).toMatchObject([
    { usuario: 'chave-geral', de: 'geral@alfa.example' },
    { usuario: 'chave-op', de: 'op@alfa.example' },
  ])

  // O usuário que é o endereço muda com ele; noutro provedor, nada do antigo serve.
  await conectarRemetente(id, { ...soASenha, senha: 'três', usuario: 'novo@alfa.example', email: 'novo@alfa.example' })
  smtp.senhas = { 'outro@alfa.example': 'três' }
  // The stored login was the old address, so with the field blank it must follow the new one: the
  // SMTP server now accepts no other area login.
  await conectarRemetente(id, { ...soASenha, senha: 'três', email: 'outro@alfa.example' })
  // Puts another provider in the stored sender, so the blank server of the next call can't be
  // filled from it.
  await banco.mesclar(`${CONFIG}/comunicacao`, {
    remetentes: [{ id, email: 'outro@alfa.example', provedor: 'google' }],
  })
  await expect(conectarRemetente(id, soASenha)).rejects.toThrow('Este provedor precisa do servidor de saída')
})
