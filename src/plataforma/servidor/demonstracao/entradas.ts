/*
 * Opens the demonstration tenant and creates a login for each kind of person, then returns how
 * each one enters. Data is seeded first because the accounts take names and the portal's CPF from
 * it; the activity that needs authors comes after the accounts. The tenant's root document is
 * written last, once the passwords are stored, so a failed opening can be started again. The
 * helpers at the end show the entries to people and save them in the data folder.
 */
import { randomBytes } from 'node:crypto'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Marcas } from '@nuvem/servidor/contas/tokens'
import { darNome, PARCIAL } from '@nuvem/servidor/noDisco'
import type { Servidor } from '@nuvem/servidor/servidor'
import { convencoesDeExemplo } from '@/cadastro/demonstracao/convencoes'
import type { Funcionario } from '@/cadastro/tipos'
import { abrirCentralDeExemplo } from '@/contador/convidar/servidor/centralDeExemplo'
import type { Dia } from '@/data/calendario/dias'
import { AMBIENTE_DE_DEMONSTRACAO, QUEM_ENTRA, type QuemEntra } from '@/data/demonstracao/quemEntra'
import { trilhaDeExemplo } from '@/data/demonstracao/trilha'
import type { AutorDaTrilha } from '@/data/trilha/autor'
import { abrirCaixaDeExemplo } from '@/financeiro/aprovar/servidor/caixaDeExemplo'
import { enderecoDeEntradaDoPortal } from '@/portal/entrar/acesso'
import { caminhoDoPortal } from '@/sessao/ajustes'
import { criarPessoa } from '@/sessao/servidor/ambientes'
import type { PapelBase, PerfilDeUsuario } from '@/sessao/tipos'
import { abrirUsoDeExemplo } from '../../uso/servidor/usoDeExemplo'
import { semearDemonstracao } from './semear'

const RAIZ = `orgs/${AMBIENTE_DE_DEMONSTRACAO}`

/**
 * Just the parts of the server used here, so that a copy with another banco can be passed along in
 * its place.
 */
type Meios = Pick<Servidor, 'banco' | 'contas' | 'arquivos' | 'trabalhos'>

interface TipoDeEntrada {
  como: keyof typeof QUEM_ENTRA
  rotulo: string
  /** Sem perfil, a pessoa não é de nenhum ambiente. */
  perfil?: Partial<PerfilDeUsuario> & { role: PapelBase }
  /**
   * Used only when there is no perfil; on an entry with both, these would be ignored.
   */
  marcas?: Marcas
}

/**
 * The order here is the order of the returned entries. Each como also picks the person in
 * QUEM_ENTRA and, except for the portal, forms the e-mail.
 */
const TIPOS: readonly TipoDeEntrada[] = [
  { como: 'admin', rotulo: 'Administrador', perfil: { role: 'Admin' } },
  {
    como: 'rh',
    rotulo: 'Departamento Pessoal',
    perfil: { role: 'RH', grupoId: 'grupo-dp', gruposIds: ['grupo-dp'] },
  },
  { como: 'financeiro', rotulo: 'Financeiro', perfil: { role: 'Financeiro' } },
  {
    como: 'operacoes',
    rotulo: 'Operações',
    perfil: { role: 'Operacional', grupoId: 'grupo-operacoes', gruposIds: ['grupo-operacoes'] },
  },
  {
    como: 'supervisor',
    rotulo: 'Supervisor na rua',
    perfil: {
      role: 'Operacional',
      permissoes: {
        modulos: [
          'campo',
          'minha-rota',
          'eventos-campo-rota',
          'tarefas',
          'vistoria-frota',
          'despesa-campo',
          'mensagens',
        ],
      },
    },
  },
  { como: 'cliente', rotulo: 'Cliente', perfil: { role: 'Cliente', clienteId: 'cliente-03' } },
  { como: 'colaborador', rotulo: 'Colaborador', perfil: { role: 'Colaborador' } },
  { como: 'posto', rotulo: 'Telefone do posto', perfil: { role: 'Colaborador', postoId: 'posto-06' } },
  {
    como: 'portal',
    rotulo: 'Colaborador, no portal',
    marcas: { tipo: 'portal', orgId: AMBIENTE_DE_DEMONSTRACAO, funcionarioId: QUEM_ENTRA.portal.funcionarioId },
  },
  {
    como: 'painel',
    rotulo: 'Painel de parede',
    perfil: { role: 'Operacional', permissoes: { modulos: ['painel-tv'] } },
  },
  { como: 'contador', rotulo: 'Contador', marcas: { tipo: 'contador' } },
  { como: 'equipe', rotulo: 'Equipe da plataforma', marcas: { equipe: AMBIENTE_DE_DEMONSTRACAO } },
]

/** Por onde um tipo de pessoa entra. Um aparelho não tem senha: fica com a sessão. */
export type Entrada = { como: string; rotulo: string } & (
  | ({ email: string; senha: string } & Partial<NoPortal>)
  | { renovacao: string }
)

interface NoPortal {
  /** Entra-se por aqui, e com o CPF: o e-mail só a conta o conhece. */
  endereco: string
  cpf: string
}

/** O que se diz a quem vai entrar; nada de um aparelho, que já está dentro. */
export const comoSeEntra = (entrada: Entrada): string[] =>
  'senha' in entrada
    ? [
        `  ${entrada.rotulo}: ${entrada.cpf ? `em ${entrada.endereco}, CPF ${entrada.cpf}` : entrada.email}  ${entrada.senha}`,
      ]
    : []

/**
 * Needs the employee records already seeded, because the sign-in address is derived from the
 * tenant and the CPF. A missing record counts as an empty CPF, and without an address the opening
 * stops.
 */
async function entradaNoPortal({ banco }: Meios): Promise<NoPortal & { email: string }> {
  const { cpf = '' } = (await banco.ler<Funcionario>(`${RAIZ}/funcionarios/${QUEM_ENTRA.portal.funcionarioId}`)) ?? {}
  const email = await enderecoDeEntradaDoPortal(AMBIENTE_DE_DEMONSTRACAO, cpf)
  if (!email) throw new Error('A pessoa do portal de exemplo está sem CPF.')
  return { email, cpf, endereco: caminhoDoPortal(AMBIENTE_DE_DEMONSTRACAO) }
}

/**
 * A device signs in anonymously, so the renewal token is its only way back in. The mark on the
 * account and the usuarios record under the same uid tie it to the tenant.
 */
async function parearTablet({ banco, contas }: Meios): Promise<Entrada> {
  const nome = 'Relógio da Portaria'
  const dispositivoId = 'dispositivo-01'
  const { conta, renovacao } = await contas.entrarAnonimo('demonstração')
  await contas.mudar(conta.uid, { marcas: { orgId: AMBIENTE_DE_DEMONSTRACAO } })
  await banco.gravar(`${RAIZ}/usuarios/${conta.uid}`, {
    uid: conta.uid,
    nome,
    role: 'Dispositivo',
    dispositivoTipo: 'ponto',
    dispositivoId,
    ativo: true,
    demo: true,
  })
  return { como: 'tablet', rotulo: 'Tablet de ponto', renovacao }
}

/** Uma abertura interrompida no meio deixa contas com senhas que ninguém conhece. */
async function tirarSobra({ banco, contas }: Meios, email: string): Promise<void> {
  const sobra = await contas.lerPorEmail(email)
  if (!sobra) return
  // The profile goes first because its uid is known only through the account. If this stops
  // halfway, the account can still be found by e-mail and the next run finishes the job.
  await banco.apagar(`${RAIZ}/usuarios/${sobra.uid}`)
  await contas.apagar(sobra.uid)
}

async function pessoaDe({ banco }: Meios, como: TipoDeEntrada['como']): Promise<QuemEntra> {
  const quem: QuemEntra = QUEM_ENTRA[como]
  // When the person is also an employee, the name comes from the stored record, so that the login
  // and the record agree; otherwise the name in QUEM_ENTRA stands.
  const ficha = quem.funcionarioId && (await banco.ler<{ nome: string }>(`${RAIZ}/funcionarios/${quem.funcionarioId}`))
  return ficha ? { ...quem, nome: ficha.nome } : quem
}

async function contarOUltimoMes(
  { banco }: Meios,
  autores: ReadonlyMap<string, AutorDaTrilha>,
  hoje: Dia,
): Promise<void> {
  const lote = banco.lote()
  const entradas = await trilhaDeExemplo(banco, RAIZ, autores, hoje, Date.now())
  // Ids come from the position in the list, so a repeated opening writes over exemplo-0, exemplo-1
  // and so on instead of adding more.
  for (const [i, entrada] of entradas.entries()) lote.gravar(`${RAIZ}/logs/exemplo-${i}`, entrada)
  await banco.escrever(lote)
}

/**
 * Abre o ambiente de demonstração: os dados de todas as salas e uma conta para cada tipo de pessoa. Só existe depois de `guardar` as
 * senhas: sem elas ninguém entraria, e não se abriria outra vez.
 */
export async function abrirDemonstracao(
  servidor: Meios,
  hoje: Dia,
  guardar?: (entradas: readonly Entrada[]) => Promise<unknown>,
): Promise<Entrada[]> {
  // The helpers below receive this copy. Handing them servidor instead would bring the triggers
  // back for their writes.
  const meios = { ...servidor, banco: servidor.banco.semGatilhos() }
  const { modulos } = await semearDemonstracao(meios, AMBIENTE_DE_DEMONSTRACAO, hoje)
  // A skipped module counts as a failure too: one with erro 'x', one with pulado 'y' and one with
  // neither give ['x', 'y'].
  const problemas = modulos.flatMap(({ erro, pulado }) => erro ?? pulado ?? [])
  if (problemas.length) throw new Error(`A demonstração não se abriu inteira: ${problemas.join('; ')}.`)
  // These live outside the tenant's root, so the demo mark is what tells them apart from other
  // records there.
  for (const { id, ...convencao } of convencoesDeExemplo(hoje))
    await meios.banco.gravar(`convencoes/${id}`, { ...convencao, demo: true })
  const entradas: Entrada[] = []
  const autores = new Map<string, AutorDaTrilha>()
  for (const { como, rotulo, perfil, marcas } of TIPOS) {
    // The portal's values are spread last, so its derived e-mail replaces the made-up one and
    // brings the CPF and address along. Nine random bytes become a password of 12 characters.
    const entrada = {
      email: `${como}@${AMBIENTE_DE_DEMONSTRACAO}.example`,
      senha: randomBytes(9).toString('base64url'),
      ...(como === 'portal' && (await entradaNoPortal(meios))),
    }
    // Must come after the final e-mail is known and before the account is created, since e-mails
    // and uids are the same on every attempt.
    await tirarSobra(meios, entrada.email)
    const conta = { email: entrada.email, senha: entrada.senha, emailVerificado: true }
    if (perfil) {
      const pessoa = await pessoaDe(meios, como)
      // pessoa is spread last, so its fields win over those of the profile and the account.
      await criarPessoa(meios, AMBIENTE_DE_DEMONSTRACAO, { ...perfil, ...conta, ...pessoa })
      // Only people with a profile become authors of the example activity; the portal, the
      // accountant and the team do not.
      autores.set(como, { uid: pessoa.uid, nome: pessoa.nome, email: entrada.email, role: perfil.role })
    } else await meios.contas.criar({ ...conta, marcas, uid: QUEM_ENTRA[como].uid })
    entradas.push({ como, rotulo, ...entrada })
  }
  entradas.push(await parearTablet(meios))
  await contarOUltimoMes(meios, autores, hoje)
  await abrirCaixaDeExemplo(meios.banco, AMBIENTE_DE_DEMONSTRACAO, autores, hoje)
  await abrirUsoDeExemplo(meios.banco, AMBIENTE_DE_DEMONSTRACAO, hoje)
  const centralContador = await abrirCentralDeExemplo(meios, AMBIENTE_DE_DEMONSTRACAO, hoje)
  // If storing the passwords fails, the error leaves from here and the tenant is never marked as
  // existing.
  await guardar?.(entradas)
  // Só agora o ambiente existe: o que parar antes disto recomeça do princípio.
  await meios.banco.gravar(RAIZ, { nome: 'Demonstração', demonstracao: true, exemplosDe: hoje, centralContador })
  return entradas
}

/** As senhas são sorteadas em cada instalação: quem cuida do servidor as lê aqui, e as ferramentas também. */
export async function guardarEntradas(pastaDosDados: string, entradas: readonly Entrada[]): Promise<string> {
  const arquivo = join(pastaDosDados, 'demonstracao.json')
  // Written under a temporary name and renamed when complete, so the final name does not appear on
  // half a file. Mode 0o600 lets only the owner read or write the passwords.
  await writeFile(arquivo + PARCIAL, `${JSON.stringify(entradas, null, 2)}\n`, { mode: 0o600 })
  await darNome(arquivo + PARCIAL, arquivo)
  return arquivo
}
