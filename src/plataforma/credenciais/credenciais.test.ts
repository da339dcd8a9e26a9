/*
 * Runs the credential functions through a test server and checks both what the platform team gets
 * back and what the signing code reads afterwards. One server, one database and one signed-in page
 * serve the whole run, so order matters: the certificate test needs an empty vault at its start,
 * and the test with another key overwrites what the provider test stored. The functions that only
 * build texts are called directly, without the server.
 */
import { randomBytes } from 'node:crypto'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarComo, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { Cofre } from '@nuvem/servidor/cofre'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import {
  acharProvedor,
  PROVEDORES_NO_COFRE,
  provedoresParaAssinar,
} from '@/assinaturas/certificado/servidor/provedoresDeNuvem'
import { LACRE_NO_COFRE, lacreDaPlataforma, lerDocMdp } from '@/assinaturas/selar/servidor/lacreDaPlataforma'
import { criarConta } from '@/contador/paraTestes'
import { carregarTabelas } from '@/data/servidor/tabelas/carregarTabelas'
import { certificadoDeTeste } from '@/esocial/servidor/governo/paraTestes'
import { SEM_AGREGADOR, textoDasChaves } from './bancos'
import { linhaDoLacre } from './lacre'

/**
 * The two numbers differ in their first eight digits, the root of a CNPJ, so a comparison by root
 * sees two companies.
 */
const DA_OPERADORA = '11.222.333/0001-81'
const DE_OUTRO = '99.888.777/0001-64'
/**
 * Long enough, at 27 characters, for the hint to show its last four; under 16 the hint would be
 * only dots.
 */
const SEGREDO = 'segredo-que-ninguem-le-0042'

const dados = mkdtempSync(join(tmpdir(), 'credenciais-'))
afterAll(() => rmSync(dados, { recursive: true }))
writeFileSync(join(dados, 'psc-lista.csv'), 'emitida;assinada_por;proxima\n2026-11-02;AC Raiz;2027-01-31\n')
// The marca column is left empty, so the name offered to signers has to come from servico, here
// "Serviço Um".
writeFileSync(
  join(dados, 'psc-provedores.csv'),
  'codigo;servico;marca;empresa;endereco\nnuvem-um;Serviço Um;;Empresa Um SA;https://um.example/v0/\n',
)
// The provider action reads a JSON table from this folder, not the CSV files, so loading must come
// before any request; otherwise the official list would count as absent.
await carregarTabelas(dados, dados)

/**
 * The public address is the base of the return address expected below, and OPERADORA_CNPJ is what
 * uploaded certificates are compared with.
 */
const servidor = await abrirServidorDosTestes({
  dados,
  memoria: false,
  enderecoPublico: 'https://sistema.example',
  variaveis: { OPERADORA_CNPJ: DA_OPERADORA },
})
const pagina = new PaginaDeTeste(servidor.endereco, { privada: true })
afterAll(() => pagina.fechar())
// The arguments are evaluated before the call, so the account exists by the time the sign-in runs.
await pagina.nuvem.autenticacao.entrar(
  'equipe@plataforma.example',
  (await criarConta(servidor, 'equipe@plataforma.example', { equipe: true })).senha,
)
const { nuvem } = pagina
const lacre = noServidor<typeof import('./servidor/lacreAcao.funcao')>('lacreAcao', { nuvem })
const provedores = noServidor<typeof import('./servidor/provedoresAcao.funcao')>('provedoresAcao', { nuvem })

// 31 days is the first value past the 30-day warning, and 0 still warns rather than counting as
// expired. With no day count at all, a stored certificate is shown as ready.
test.each([
  [{ guardado: false }, 'falta', 'Sem certificado — documentos saem sem o selo ICP-Brasil'],
  [{ guardado: true, diasParaVencer: -1 }, 'erro', 'Certificado vencido — envie o novo'],
  [{ guardado: true, diasParaVencer: 0 }, 'atencao', 'Vence em 0 dias'],
  [{ guardado: true, diasParaVencer: 1 }, 'atencao', 'Vence em 1 dia'],
  [{ guardado: true, diasParaVencer: 31, validade: '2027-01-31' }, 'pronto', 'Válido até 31/01/2027'],
  [{ guardado: true }, 'pronto', 'Certificado guardado'],
])('a linha do lacre: %j', (situacao, estado, texto) => expect(linhaDoLacre(situacao)).toEqual({ estado, texto }))

test('o certificado de outro CNPJ espera confirmação; o que não é certificado não muda nada; apagado, não sela mais', async () => {
  const enviar = (cnpj: string, aceitarCnpjDiferente = false) =>
    lacre({ acao: 'enviar', ...certificadoDeTeste(cnpj), aceitarCnpjDiferente })
  const perguntou = await enviar(DE_OUTRO)
  expect(perguntou).toMatchObject({
    precisaConfirmar: true,
    lido: { cnpjFormatado: DE_OUTRO },
    situacao: { guardado: false },
  })
  // Asking for confirmation must leave the vault untouched: nothing can seal until someone
  // accepts.
  expect(await lacreDaPlataforma(servidor)).toBeNull()
  expect((await enviar(DE_OUTRO, true)).situacao).toMatchObject({ guardado: true, cnpjFormatado: DE_OUTRO })

  // No confirmation is needed here although another company's certificate is stored, because the
  // configured CNPJ takes precedence over the stored one.
  expect((await enviar(DA_OPERADORA)).situacao).toMatchObject({ guardado: true, cnpjFormatado: DA_OPERADORA })
  // The different CNPJ is accepted in advance, so the refusal can only come from reading the file.
  const torto = { acao: 'enviar', pfxBase64: btoa('isto não é'), senha: 'x', aceitarCnpjDiferente: true } as const
  await expect(lacre(torto)).rejects.toThrow('não é um certificado A1')
  // The failed upload threw before the write, so the previous certificate is still the one in use.
  const guardado = await lacreDaPlataforma(servidor)
  expect(guardado?.cnpj).toBe(DA_OPERADORA.replace(/\D/g, ''))
  // A PEM private key carries this word in its header, so its absence shows that the answer leaves
  // the key out.
  expect(JSON.stringify(await lacre({ acao: 'situacao' }))).not.toContain('PRIVATE')

  await lacre({ acao: 'apagar' })
  expect(await lacreDaPlataforma(servidor)).toBeNull()
})

test('o provedor ligado serve a quem assina; em branco, o segredo fica; ele nunca volta à página', async () => {
  // A complete form with a blank secret; each call overrides just the fields it is about.
  const salvar = (mudancas: object) =>
    provedores({
      acao: 'salvar',
      psc: 'nuvem-um',
      ligado: true,
      clientId: 'sistema',
      clientSecret: '',
      ambiente: 'producao',
      uriHomologacao: '',
      ...mudancas,
    })
  await expect(salvar({})).rejects.toThrow('digite o client_secret')
  await expect(salvar({ psc: 'outro', clientSecret: SEGREDO })).rejects.toThrow('não está na lista oficial')
  // Neither refused save may leave a record behind.
  expect(await provedoresParaAssinar(servidor)).toEqual([])

  const situacao = await salvar({ clientSecret: SEGREDO })
  expect(situacao).toMatchObject({
    lpsc: { emitidaEm: '2026-11-02', assinadaPor: 'AC Raiz', proxima: '2027-01-31' },
    retorno: 'https://sistema.example/certificado-em-nuvem',
    pscs: [{ id: 'nuvem-um', ligado: true, segredoGuardado: true, dicaDoSegredo: 'termina em 0042' }],
  })
  expect(JSON.stringify(situacao)).not.toContain(SEGREDO)
  expect(await provedoresParaAssinar(servidor)).toEqual([{ id: 'nuvem-um', nome: 'Serviço Um' }])

  // The secret is blank in this save, yet the lookup below still finds the first one, now beside
  // the test address.
  await salvar({ ambiente: 'homologacao', uriHomologacao: 'https://testes.example/v0' })
  expect(await acharProvedor(servidor, 'nuvem-um')).toMatchObject({
    endereco: 'https://testes.example/v0',
    clientSecret: SEGREDO,
  })
  await expect(salvar({ ambiente: 'homologacao', uriHomologacao: 'http://testes.example' })).rejects.toThrow('https://')
  // A form opened before the test address was stored. Compared with aoAbrir, only clientId was
  // edited, so ligado and uriHomologacao must keep their stored values instead of going back to
  // false and blank.
  const quemAbriuAntes = { clientId: 'sistema', clientSecret: '', ambiente: 'homologacao', uriHomologacao: '' }
  const { pscs } = await salvar({
    ...quemAbriuAntes,
    ligado: false,
    clientId: 'outro',
    aoAbrir: { ...quemAbriuAntes, ligado: false },
  })
  expect(pscs[0]).toMatchObject({ ligado: true, clientId: 'outro', uriHomologacao: 'https://testes.example/v0' })
  await salvar({ ligado: false })
  expect(await provedoresParaAssinar(servidor)).toEqual([])
})

test('o que o cofre já não abre cadastra-se de novo', async () => {
  // Same database and same entry names but a random key, so the server finds entries that its own
  // key cannot open.
  const deOutraChave = new Cofre(servidor.banco, randomBytes(32))
  await deOutraChave.guardar('', LACRE_NO_COFRE, {})
  await deOutraChave.guardar('', PROVEDORES_NO_COFRE, [])
  expect((await lacre({ acao: 'situacao' })).situacao).toEqual({ guardado: false })
  expect(await lacre({ acao: 'enviar', ...certificadoDeTeste(DE_OUTRO), aceitarCnpjDiferente: false })).toMatchObject({
    precisaConfirmar: true,
  })
  // The row still comes from the official list; only the stored part reads as absent.
  expect((await provedores({ acao: 'situacao' })).pscs).toMatchObject([{ id: 'nuvem-um', segredoGuardado: false }])
})

test('sem escolha, o documento lacrado aceita mudanças; escolhido, fica para os próximos', async () => {
  expect((await provedores({ acao: 'situacao' })).docMdp).toBe('livre')
  expect((await provedores({ acao: 'docMdp', docMdp: 'nada' })).docMdp).toBe('nada')
  expect(await lerDocMdp(servidor)).toBe('nada')
})

test('sem agregador, as chaves do banco são recusadas; e só a equipe da plataforma chega às credenciais', async () => {
  const definir = noServidor<typeof import('./servidor/bancoDefinirCredencial.funcao')>('bancoDefinirCredencial', {
    nuvem,
  })
  // The input passes the schema, so the refusal comes from the function body.
  await expect(definir({ clientId: 'a', clientSecret: 'b' })).rejects.toThrow(SEM_AGREGADOR)

  const admin = await entrarComo(servidor, 'Admin')
  // The requests are well formed, which leaves the caller's role as the reason for refusal. The
  // cast is needed because the input type changes with the function name.
  for (const [nome, pedido] of [
    ['lacreAcao', { acao: 'situacao' }],
    ['provedoresAcao', { acao: 'situacao' }],
    ['bancoDefinirCredencial', { clientId: 'a', clientSecret: 'b' }],
  ] as const)
    await expect(noServidor(nome, { nuvem: admin.nuvem })(pedido as never)).rejects.toMatchObject({
      code: 'permission-denied',
    })
  await admin.fechar()
})

test('as chaves que o provedor recusa ficam guardadas, e a frase diz isso', () => {
  expect(textoDasChaves({ testada: false, webhook: false, motivo: 'unauthorized' })).toMatch(
    /^Chaves guardadas, mas o provedor recusou: unauthorized Confira/,
  )
  expect(textoDasChaves({ testada: true, webhook: false })).toContain('foi aceito.')
})
