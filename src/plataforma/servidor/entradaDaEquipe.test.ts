import { noServidor } from '@nuvem/cliente/funcoes'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import { criarPessoa } from '@/sessao/servidor/ambientes'
import { abrirEntradaDaEquipe } from './entradaDaEquipe'

const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({
  variaveis: smtp.variaveis,
  enderecoPublico: 'https://sistema.example',
  equipe: ['ana', 'bia', 'caio', 'davi', 'eva'].map(nome => `${nome}@plataforma.example`),
})
const { banco, contas } = servidor
const pagina = new PaginaDeTeste(servidor.endereco, { privada: true })
afterAll(() => Promise.all([smtp, pagina].map(aberto => aberto.fechar())))

const entrar = async (email: string, senha: string) => {
  const { token, renovacao } = await contas.entrar(email, senha, 'teste')
  return { renovacao, quem: await contas.conferirToken(token) }
}
const marcasDe = async (email: string, senha: string) => (await entrar(email, senha)).quem.marcas
const DA_EQUIPE = { equipe: true }
const NAO_ENTRA = { code: 'auth/invalid-credential' }

test('quem está na lista ganha a entrada no console, e quem tinha tomado o endereço a perde', async () => {
  const senha = 'senha-de-outro'
  await contas.criar({ email: 'bia@plataforma.example', senha })
  expect(await marcasDe('bia@plataforma.example', senha)).not.toHaveProperty('equipe')
  for (const email of ['Ana@plataforma.example', 'bia@plataforma.example'])
    expect(await marcasDe(email, await abrirEntradaDaEquipe(servidor, email))).toMatchObject(DA_EQUIPE)
  await expect(entrar('bia@plataforma.example', senha)).rejects.toMatchObject(NAO_ENTRA)
  await expect(abrirEntradaDaEquipe(servidor, 'outro@plataforma.example')).rejects.toThrow('EQUIPE')
})

/** Como a deixou a empresa, antes de o endereço entrar na lista. */
const contaDaEmpresa = (email: string, emailVerificado: boolean) =>
  criarPessoa(servidor, 'alfa', { nome: email, role: 'RH', email, senha: 'da-empresa', emailVerificado })

test.each([
  ['deu a senha a quem já confirmou o endereço', 'caio@plataforma.example', true, async () => 'da-empresa'],
  [
    'pôs outra senha por cima',
    'davi@plataforma.example',
    true,
    async (uid: string) => {
      await contas.definirSenha(uid, 'de-vespera')
      return 'de-vespera'
    },
  ],
  [
    'pediu o link, que um filtro de e-mail abriu',
    'eva@plataforma.example',
    false,
    async (uid: string) => {
      await contas.confirmarCodigo((await contas.codigoDeConfirmacao(uid)).codigo)
      return 'da-empresa'
    },
  ],
])(
  'quem administra uma empresa e %s não passa a ser da equipe; quem lê o e-mail passa',
  async (_, email, confirmado, preparar) => {
    const { uid } = await contaDaEmpresa(email, confirmado)
    const senha = await preparar(uid)
    const deOutro = await entrar(email, senha)
    expect(await contas.ler(uid)).toMatchObject({ emailVerificado: true })
    expect(deOutro.quem.marcas).toEqual({ orgId: 'alfa' })

    const senhaEsquecida = noServidor<typeof import('@/usuarios/servidor/senhaEsquecida.funcao')>(
      'senhaEsquecida',
      pagina,
    )
    await senhaEsquecida({ acao: 'pedir', email })
    const carta = await vi.waitUntil(() => smtp.cartas.find(({ para }) => para.includes(email)))
    const codigo = /^\d{6,12}$/m.exec(carta.texto)![0]
    await senhaEsquecida({ acao: 'trocar', email, codigo, senha: 'so-de-quem-le' })
    expect(await marcasDe(email, 'so-de-quem-le')).toMatchObject(DA_EQUIPE)
    await expect(contas.renovar(deOutro.renovacao)).rejects.toMatchObject({ code: 'auth/user-token-expired' })

    // A que a própria pessoa troca continua a ser só dela; a que outro põe, não, nem a de quando o endereço era outro.
    const { quem } = await entrar(email, 'so-de-quem-le')
    await contas.trocarSenha(quem, 'outra-dela')
    expect(await marcasDe(email, 'outra-dela')).toMatchObject(DA_EQUIPE)
    await banco.transacao(async t => {
      await contas.definirSenhaEm(t, uid, 'de-outro')
      await contas.mudarEm(t, uid, { apelido: null })
    })
    expect(await marcasDe(email, 'de-outro')).not.toHaveProperty('equipe')
    const daPlataforma = await abrirEntradaDaEquipe(servidor, email)
    expect(await marcasDe(email, daPlataforma)).toMatchObject(DA_EQUIPE)
    await contas.mudar(uid, { email: `outro.${email}` })
    await contas.mudar(uid, { email, emailVerificado: true })
    expect(await marcasDe(email, daPlataforma)).not.toHaveProperty('equipe')
  },
)
