import { serveDeId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Empresa, FichaDaReceita } from '@/cadastro/tipos'
import { ehImagemEmDados } from '@/data/papel/html'
import { reservarChaves } from '@/data/servidor/reservarChaves'
import { soltarChaves } from '@/data/servidor/soltarChaves'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { cnpjValido, limparDocumento } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import { ehCorDaMarca } from '@/data/ui/cor'
import { noCliente } from '@/plataforma/servidor/equipeNoCliente'
import { motivoDoErro } from '@/sessao/erros/frases'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import { criarAmbiente } from '@/sessao/servidor/ambientes'
import { identidadeEscolhida, identidadePadrao, paraGuardar } from '@/shell/identidade/identidade'
import { ehCodigoDeCliente, FRASES_DO_CODIGO, fraseDoEmailOcupado } from '../formularioDoNovoCliente'
import {
  type CriacaoDoCliente,
  caminhoDaCriacao,
  contaQueOUsa,
  disponibilidadeDoNovoCliente,
  entraEmOutroLugar,
} from './disponibilidade'
import { guardarPadroes } from './padroesDoAmbiente'

const texto = (maximo: number) => z.string().trim().max(maximo)
const MAIOR_LOGO = 400_000

const empresa = z.object({
  nome: texto(200).min(1),
  nomeFantasia: texto(200),
  cnpj: texto(20).refine(cnpjValido, 'O CNPJ não é válido.'),
  telefone: texto(30),
  emailContato: texto(200),
  endereco: texto(600),
  enderecoPartes: z.object({
    cep: texto(10),
    logradouro: texto(200),
    numero: texto(20),
    complemento: texto(200),
    bairro: texto(120),
    municipio: texto(120),
    uf: texto(2),
    ibge: texto(7),
  }),
  /** Como a consulta a trouxe: só serve à própria ficha da empresa. */
  receita: z
    .custom<FichaDaReceita>(valor => typeof valor === 'object' && JSON.stringify(valor).length < 10_000)
    .nullable(),
})

const entrada = z.object({
  orgId: z.string().refine(ehCodigoDeCliente, 'O código do ambiente não é válido.'),
  criacaoId: z.string().min(10).max(60).refine(serveDeId),
  nome: texto(200).min(1),
  adminNome: texto(200).min(1),
  adminEmail: texto(200).toLowerCase().refine(emailValido, 'O e-mail não é válido.'),
  adminSenha: z.string().min(8).max(200),
  empresa: empresa.optional(),
  marca: z.object({
    logoDataUrl: z.string().refine(logo => !logo || ehImagemEmDados(logo, MAIOR_LOGO), 'A logo não é uma imagem.'),
    cor: z.string().refine(cor => !cor || ehCorDaMarca(cor), 'A cor não é válida.'),
  }),
})
type Pedido = z.output<typeof entrada>

/** Uma conta que já existe e ainda não é de ambiente nenhum passa a administrar o novo, com a senha que tem. */
async function abrirComContaQueExiste({ banco, contas, ator }: Contexto, pedido: Pedido, uid: string): Promise<void> {
  const { orgId, criacaoId, nome, adminNome, adminEmail } = pedido
  await banco.transacao(async t => {
    const conta = await contas.ler(uid)
    recusarSe(conta && entraEmOutroLugar(conta, orgId) && fraseDoEmailOcupado())
    await contas.mudarEm(t, uid, { marcas: { ...conta?.marcas, orgId } })
    const criadoEm = new Date()
    const perfil = { uid, nome: adminNome, email: adminEmail, role: 'Admin', ativo: true, permissoesModelo: 'soma' }
    t.criar(`orgs/${orgId}`, { nome, adminEmail, criadoEm })
      .criar(`orgs/${orgId}/usuarios/${uid}`, { ...perfil, criadoEm })
      .criar(caminhoDaCriacao(orgId), {
        criacaoId,
        uid,
        contaNova: false,
        criadoPor: ator.uid,
      } satisfies CriacaoDoCliente)
  })
}

/**
 * A resposta da primeira vez se perdeu: a senha dela ninguém viu. Enquanto ninguém entrou com a conta, vale o que se
 * digitou agora, e a senha nova.
 */
async function retomar(
  { banco, contas }: Contexto,
  { orgId, nome, adminNome, adminEmail, adminSenha }: Pedido,
  { uid, contaNova }: CriacaoDoCliente,
): Promise<boolean> {
  const refez =
    contaNova &&
    (await banco.transacao(async t => {
      if (!(await contas.trocarSenhaSemUsoEm(t, uid, adminSenha))) return false
      await contas.mudarEm(t, uid, { email: adminEmail, emailDaPlataforma: true })
      t.atualizar(`orgs/${orgId}`, { nome, adminEmail })
      t.atualizar(`orgs/${orgId}/usuarios/${uid}`, { nome: adminNome, email: adminEmail })
      return true
    }))
  if (refez) return true
  // A conta é de quem já a usa: com outro endereço, a mensagem do acesso iria a quem não entra.
  const email = (await contas.ler(uid))?.email
  recusarSe(
    email !== adminEmail &&
      `Este cliente já foi criado, e quem o administra é ${email ?? 'uma conta que já não existe'}. Para ser outra pessoa, mude-o dentro do sistema dele.`,
  )
  return false
}

async function abrir(contexto: Contexto, pedido: Pedido): Promise<boolean> {
  const { banco, ator } = contexto
  const { orgId, criacaoId, nome, adminNome, adminEmail, adminSenha } = pedido
  const { id, email, emailEm } = await disponibilidadeDoNovoCliente(contexto, { orgId, criacaoId, email: adminEmail })
  recusarSe(id && id !== 'livre' && FRASES_DO_CODIGO[id])
  recusarSe(email === 'outro-ambiente' && fraseDoEmailOcupado(emailEm))

  const criacao = await banco.ler<CriacaoDoCliente>(caminhoDaCriacao(orgId))
  if (criacao) return retomar(contexto, pedido, criacao)
  const existente = await contaQueOUsa(contexto, { orgId, email: adminEmail })
  if (existente) {
    await abrirComContaQueExiste(contexto, pedido, existente.uid)
    return false
  }
  const admin = { nome: adminNome, email: adminEmail, senha: adminSenha }
  await criarAmbiente(contexto, { id: orgId, nome, adminEmail }, admin, (lote, uid) =>
    lote.criar(caminhoDaCriacao(orgId), {
      criacaoId,
      uid,
      contaNova: true,
      criadoPor: ator.uid,
    } satisfies CriacaoDoCliente),
  )
  return true
}

async function cadastrarEmpresa(
  { banco, ator }: Contexto,
  { orgId, criacaoId, empresa }: Pedido,
  contaNova: boolean,
): Promise<{ preenchida: boolean; motivo?: string }> {
  if (!empresa) return { preenchida: false }
  const { receita, ...dados } = empresa
  const registro = {
    ...dados,
    ativo: true,
    ...(receita?.cnpj === limparDocumento(dados.cnpj) && { receita }),
  }
  try {
    await banco.transacao(async t => {
      // O id é o da criação: repetida, encontra a mesma empresa.
      const caminho = `orgs/${orgId}/empresas/${criacaoId}` as const
      const antes = await t.ler(caminho)
      // Depois de alguém do cliente entrar, a empresa é dele.
      if (antes && !contaNova) return
      if (antes) await soltarChaves(t, orgId, 'empresas', antes)
      if (await reservarChaves(t, orgId, { colecao: 'empresas', id: criacaoId, dados: registro }))
        throw recusa('Já existe uma empresa com este CNPJ.')
      const { id: _, receita: __, ...guardada }: Partial<Empresa> = antes ?? {}
      t.gravar(caminho, { criadoEm: new Date(), ...guardada, ...registro })
      const acao = antes ? 'alteracao' : 'criacao'
      anotarNaTrilha(t, noCliente(ator, orgId), {
        acao,
        colecao: 'empresas',
        docId: criacaoId,
        antes,
        depois: registro,
      })
    })
    return { preenchida: true }
  } catch (erro) {
    return { preenchida: false, motivo: motivoDoErro(erro) }
  }
}

/** O nome do cliente entra sempre: sem ele, o sistema dele mostraria o da plataforma. */
async function aplicarMarca(
  { banco, registro }: Contexto,
  { orgId, nome, marca: { logoDataUrl, cor } }: Pedido,
  contaNova: boolean,
) {
  const caminho = `orgs/${orgId}/config/layout` as const
  const identidade = {
    ...identidadePadrao,
    nomeExibicao: nome,
    logoDataUrl,
    ...(cor && { corPrimaria: cor, corDoSistema: cor }),
  }
  try {
    await banco.transacao(async t => {
      // Quem já entrou pode ter posto a sua.
      if (contaNova || !identidadeEscolhida(await t.ler(caminho))) t.mesclar(caminho, paraGuardar(identidade))
    })
    return { gravada: true }
  } catch (erro) {
    registro.error({ erro }, `[novo cliente] a marca de ${orgId} não foi gravada`)
    return { gravada: false }
  }
}

/**
 * Cria um cliente: o ambiente com quem o administra, que nascem juntos, e depois a empresa e a marca, cada uma com o seu
 * desfecho. Repetida com o mesmo `criacaoId`, continua de onde parou.
 */
export default funcao({
  entrada,
  quem: cuidaDaPlataforma,
  async executar(pedido, contexto) {
    const contaNova = await abrir(contexto, pedido)
    await guardarPadroes(contexto.banco, pedido.orgId)
    return {
      contaNova,
      empresa: await cadastrarEmpresa(contexto, pedido, contaNova),
      marca: await aplicarMarca(contexto, pedido, contaNova),
    }
  },
})
