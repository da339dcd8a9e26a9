/*
 * Exercises the supplier flow from the changing code to the door, first on plain functions and
 * then through server calls. The first tests work on values built on the spot. The last two share
 * one server and its database and must run in order: the person saved through the team link in the
 * first of them is the one who gets a credential in the second. That credential is then used,
 * cancelled and tried again, so each step there rests on the state the previous one left.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, perderRespostas } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { descritorDeExemplo } from '@/ponto/rosto/demonstracao/descritorDeExemplo'
import type { AcessoDeTerceiro, CredencialDeTerceiro, PessoaDeTerceiro } from '../tipos'
import { acessosAindaDentro, estadas } from './acessos'
import { codigoDaCredencial, codigoVale, escreverSegredo, lerSegredo, textoDoQr } from './codigoDaCredencial'
import { avisoDasQueFicam } from './credenciaisQueFicam'
import { montarRelatorioDosFornecedores } from './papelDosAcessos'

describe('o código que muda', () => {
  // A chave e os códigos de exemplo do padrão, na mesma escrita em que a página os recebe.
  const SEGREDO = 'gezd gnbvgy3tqojq gezdgnbvgy3tqojq== \n'
  // With a step of 30 s, 59 000 ms falls in step 1 (59 / 30, rounded down). Codes are text and not
  // numbers: as a number, 081804 would lose its leading zero.
  test.each([
    [59_000, '287082'],
    [1_111_111_109_000, '081804'],
  ])('em %i ms: %s', async (agora, codigo) => expect(await codigoDaCredencial(SEGREDO, agora)).toBe(codigo))
  test('vale num passo de diferença e não em dois; um segredo que não se lê não dá código', async () => {
    // The code 287082 belongs to step 1, from 30 to 59 s. At 89 s the clock is in the last second
    // of step 2, one step away, so it still passes; at 120 s it is in step 4 and no longer does.
    expect(await codigoVale(SEGREDO, '287082', 89_000)).toBe(true)
    expect(await codigoVale(SEGREDO, '287082', 120_000)).toBe(false)
    // Padding in the middle, or the digits 1 and 8, which base32 does not use, must give null and
    // not an exception.
    for (const ruim of ['', 'ABC=DEF', 'A1B8']) expect(await codigoDaCredencial(ruim, 0)).toBeNull()
    // Five bytes are 40 bits, exactly eight base32 characters. The 250 has its high bit set, so a
    // round trip that mishandled it would show here.
    const bytes = Uint8Array.from([1, 2, 250, 7, 99])
    expect(lerSegredo(escreverSegredo(bytes))).toEqual(bytes)
  })
})

test('a segunda entrada fecha a de antes sem saída, e o relatório não acredita no que vem escrito', () => {
  const acesso = (credencialId: string, tipo: AcessoDeTerceiro['tipo'], hora: string) =>
    ({
      credencialId,
      tipo,
      em: `2026-10-01T${hora}:00.000Z`,
      pessoaNome: '<b>Zé',
      empresaNome: 'Som',
    }) as AcessoDeTerceiro
  // The exit is listed ahead of its own entry, so the pairing has to go by `em` and not by
  // position in the list.
  const acessos = [
    acesso('a', 'saida', '23:30'),
    acesso('a', 'entrada', '20:00'),
    acesso('b', 'entrada', '21:00'),
    acesso('b', 'entrada', '22:00'),
  ]
  // Credential `a` closes at 23:30. The entry of `b` at 21:00 stays without an exit when the one
  // at 22:00 arrives: no exit time is invented for it.
  expect(estadas(acessos).map(e => e.saidaEm?.slice(11, 16) ?? null)).toEqual(['23:30', null, null])
  // Two open stays of `b` count as one person inside, because only the last reading of a
  // credential decides.
  expect(acessosAindaDentro(acessos).map(a => a.credencialId)).toEqual(['b'])
  const evento = { nome: '', localNome: 'Arena', data: '2026-10-01' }
  const papel = montarRelatorioDosFornecedores({ evento, credenciais: [], acessos, marca: { empresa: 'Grupo' } })
  // From 20:00 to 23:30 are 210 minutes, written as 3h30.
  expect(papel).toContain('3h30')
  expect(papel).not.toContain('<b>Zé')
})

test('quem tira alguém da equipe sabe das credenciais que ainda lhe abrem a porta', () => {
  const credencial = (status: 'autorizada' | 'cancelada', eventoData: string) =>
    ({ status, eventoData }) as CredencialDeTerceiro
  const passadas = [credencial('autorizada', '2026-10-01'), credencial('cancelada', '2026-10-20')]
  // Seen from the 10th, the authorised one is long past and the one still to come is cancelled, so
  // there is nothing to warn about.
  expect(avisoDasQueFicam(passadas, '2026-10-10')).toBeUndefined()
  // An event dated the 9th still counts on the 10th: its night may run past midnight.
  expect(avisoDasQueFicam([...passadas, credencial('autorizada', '2026-10-09')], '2026-10-10')).toContain(
    '1 credencial já feita continua a abrir a porta',
  )
})

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = 'orgs/alfa'
/**
 * The second page is opened with no role; the two public functions are called from it, so they
 * have to work by the link's token alone.
 */
const [admin, estranho] = await Promise.all([abrirPagina(servidor, 'Admin'), abrirPagina(servidor)])
afterAll(() => servidor.fechar())

/**
 * Each call carries the session of its page. Fields typed as `never` fit any type, so the tests
 * can take an answer apart without casting.
 */
const chamar = (pagina: typeof admin, nome: string) =>
  noServidor(nome, { nuvem: pagina.nuvem }) as unknown as (pedido: object) => Promise<Record<string, never>>
const credenciar = chamar(admin, 'terceirosCredenciar')
const passar = chamar(admin, 'registrarAcessoDeTerceiro')
const equipe = chamar(estranho, 'equipeDoFornecedor')
const abrirCredencial = chamar(estranho, 'credencialDeTerceiro')

const TOKEN = 'f'.repeat(32)
/**
 * The bond is 'clt' but the signed card is not declared, which is what the credential test needs
 * when it turns that demand on.
 */
const pessoa = {
  nome: 'Davi Prado',
  cpf: '529.982.247-25',
  funcao: 'Som',
  telefone: '',
  vinculo: 'clt',
  declaraCarteira: false,
  dataNascimento: '',
  placa: '',
}
const naEquipe = (pedido: object, token = TOKEN) => equipe({ orgId: 'alfa', token, pedido })

// Both nights have the same house and day, so only the event id tells them apart when a credential
// for `n` is tried at `outra`.
beforeAll(async () => {
  const noite = { nome: 'Festa', localId: 'c1', localNome: 'Arena', data: hoje(), vagas: [], escalados: [] }
  await banco.gravar(`${RAIZ}/eventos/n`, { ...noite, status: 'Planejado' })
  await banco.gravar(`${RAIZ}/eventos/outra`, { ...noite, status: 'Planejado' })
  await banco.gravar(`${RAIZ}/terceiros/som`, { nome: 'Som & Luz', ativo: true, linkToken: TOKEN })
})

test('o fornecedor cuida da própria equipe pelo link, até ele ser trocado ou a empresa parar', async () => {
  await expect(naEquipe({ acao: 'abrir' }, 'outro')).rejects.toMatchObject({ code: 'not-found' })
  await expect(naEquipe({ acao: 'salvar', pessoa: { ...pessoa, cpf: '111' } })).rejects.toThrow('CPF inválido')
  await naEquipe({ acao: 'salvar', pessoa: { ...pessoa, placa: 'ABC1D23' } })
  // The same CPF saved again corrects the person already there. The plate goes blank this time and
  // must survive from the save before.
  const { equipe: lista } = await naEquipe({
    acao: 'salvar',
    pessoa: { ...pessoa, funcao: 'Luz', telefone: '+51 987 654 321' },
  })
  expect(lista).toEqual([{ id: expect.any(String), nome: 'Davi Prado', cpfMascarado: '***.982.247-**', funcao: 'Luz' }])
  // The array match also checks the length: one document, not two.
  expect(await banco.buscar(`${RAIZ}/terceiros_pessoas`)).toMatchObject([
    { funcao: 'Luz', placa: 'ABC1D23', telefone: '+51 987 654 321' },
  ])
  await banco.atualizar(`${RAIZ}/terceiros/som`, { ativo: false })
  await expect(naEquipe({ acao: 'abrir' })).rejects.toMatchObject({ code: 'not-found' })
  // The database is shared, so the company is switched back on before the next test.
  await banco.atualizar(`${RAIZ}/terceiros/som`, { ativo: true })
})

test('a credencial abre a porta do seu evento com o código da hora; cancelada, para na hora', async () => {
  const [davi] = await banco.buscar<PessoaDeTerceiro>(`${RAIZ}/terceiros_pessoas`)
  const pedido = { eventoId: 'n', pessoaIds: [davi!.id], zonas: ['Palco'] }
  await banco.gravar(`${RAIZ}/config/terceiros`, { exigirCarteiraAssinada: true })
  expect(await credenciar(pedido)).toMatchObject({ feitas: [], recusadas: [{ nome: 'Davi Prado' }] })
  await banco.gravar(`${RAIZ}/config/terceiros`, { exigirCarteiraAssinada: false })
  await credenciar(pedido)
  expect(await credenciar(pedido)).toMatchObject({ recusadas: [{ motivo: 'já tem credencial para este evento' }] })

  const [credencial] = await banco.buscar<CredencialDeTerceiro>(`${RAIZ}/terceiros_credenciais`)
  const credencialId = credencial!.id
  const { token } = await credenciar({ acao: 'link', credencialId })
  // `mais` is spread last, so a call can replace the token or the action.
  const abrir = (mais: object) => abrirCredencial({ orgId: 'alfa', credencialId, token, acao: 'abrir', ...mais })
  await expect(abrir({ token: 'x' })).rejects.toMatchObject({ code: 'not-found' })
  const { segredo } = await abrir({})
  const qr = textoDoQr(credencialId, (await codigoDaCredencial(segredo, Date.now()))!)
  const entrar = (mais: object) => passar({ eventoId: 'n', tipo: 'entrada', como: { qr }, ...mais })
  await expect(entrar({ como: { qr: textoDoQr(credencialId, '000000') } })).rejects.toThrow('O código já mudou')
  await expect(entrar({ eventoId: 'outra' })).rejects.toThrow('de outro evento')
  await expect(entrar({ tipo: 'saida' })).rejects.toThrow('ainda não registrou a ENTRADA')
  // O leitor lê o mesmo QR duas vezes: uma passagem só.
  await Promise.all([entrar({}), entrar({})])
  // Both readings succeed, but the later one finds an entry less than 20 s old and gets that one
  // back.
  expect(await banco.contar(`${RAIZ}/terceiros_acessos`)).toBe(1)

  const rosto = { descriptor: descritorDeExemplo('davi'), amostras: [], descriptorV2: null, retrato: null }
  expect(await abrir({ acao: 'cadastrarRosto', rosto })).toMatchObject({ temRosto: true })
  expect(await abrir({ acao: 'apagarRosto' })).toMatchObject({ temRosto: false, apagadoEm: expect.any(String) })
  expect(await banco.contar(`${RAIZ}/terceiros_rostos`)).toBe(0)

  await banco.atualizar(`${RAIZ}/eventos/n`, { status: 'Cancelado' })
  // The credential's own document was not touched: its status is worked out from the event, and
  // putting the event back restores it.
  expect(await abrir({})).toMatchObject({ status: 'cancelada', motivoCancelamento: 'o evento foi cancelado' })
  await banco.atualizar(`${RAIZ}/eventos/n`, { status: 'Planejado' })

  // The answer is lost, and the credential is cancelled before the request is repeated. The repeat
  // has to show the status of now, without the secret.
  perderRespostas()
  await expect(abrir({ acao: 'apagarRosto' })).rejects.toMatchObject({ code: 'unavailable' })
  await credenciar({ acao: 'cancelar', credencialId, motivo: 'trocou de empresa' })
  expect(await abrir({ acao: 'apagarRosto' })).toMatchObject({ status: 'cancelada', segredo: null })
  await expect(entrar({ tipo: 'saida' })).rejects.toThrow('não vale mais')
  expect(await abrir({})).toMatchObject({ status: 'cancelada', segredo: null })
  await expect(abrir({ acao: 'cadastrarRosto', rosto })).rejects.toThrow('o rosto não se guardou')
  // Quem estava dentro ainda sai, pela mão da portaria; e não volta.
  const aMao = { como: { credencialId, motivo: 'credencial cancelada' } }
  expect(await entrar({ ...aMao, tipo: 'saida' })).toMatchObject({ tipo: 'saida' })
  await expect(entrar(aMao)).rejects.toThrow('não vale mais')
})
