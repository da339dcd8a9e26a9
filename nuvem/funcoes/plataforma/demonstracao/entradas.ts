/*
 * Creates the ways into a demonstration environment: a password account for each row of TIPOS,
 * then an anonymous session for a tablet. Each account is created before its profile because the
 * new uid names the document under usuarios. The generated passwords and the tablet's renovacao
 * leave only through the returned list.
 */
import { randomBytes } from 'node:crypto'
import type { PapelBase, PerfilDeUsuario } from '../../../../src/shell/tipos'
import type { Banco } from '../../../servidor/banco'
import type { Contas } from '../../../servidor/contas/contas'
import type { Marcas } from '../../../servidor/contas/tokens'

/** Um tipo de pessoa que entra no sistema, com a conta que a demonstração cria para ela. */
interface TipoDeEntrada {
  /**
   * Also the part before the @ in the account's e-mail, so two rows with the same value would
   * share an address.
   */
  como: string
  rotulo: string
  /** Ausente, é o da ficha da pessoa. */
  nome?: string
  marcas?: Marcas
  /** Sem perfil, a pessoa não é de nenhum ambiente. */
  perfil?: Partial<PerfilDeUsuario> & { role: PapelBase }
}

const TIPOS: readonly TipoDeEntrada[] = [
  { como: 'admin', rotulo: 'Administrador', nome: 'Helena Duarte', perfil: { role: 'Admin' } },
  { como: 'rh', rotulo: 'Departamento Pessoal', nome: 'Rosana Teixeira', perfil: { role: 'RH' } },
  { como: 'financeiro', rotulo: 'Financeiro', nome: 'Otávio Leal', perfil: { role: 'Financeiro' } },
  { como: 'operacoes', rotulo: 'Operações', nome: 'Marcelo Brito', perfil: { role: 'Operacional' } },
  {
    como: 'cliente',
    rotulo: 'Cliente',
    nome: 'Shopping Baía Azul',
    perfil: { role: 'Cliente', clienteId: 'cliente-03' },
  },
  {
    como: 'colaborador',
    rotulo: 'Colaborador',
    perfil: { role: 'Colaborador', funcionarioId: 'pessoa-060' },
  },
  {
    como: 'painel',
    rotulo: 'Painel de parede',
    nome: 'Painel da Operação',
    perfil: { role: 'Operacional', permissoes: { modulos: ['painel-tv'] } },
  },
  { como: 'contador', rotulo: 'Contador', nome: 'Escritório Contábil', marcas: { tipo: 'contador' } },
  { como: 'equipe', rotulo: 'Equipe da plataforma', nome: 'Suporte', marcas: { equipe: true } },
]

/**
 * Names the device document and is repeated as dispositivoId in the tablet's profile; the two must
 * agree.
 */
const TABLET = 'dispositivo-01'

export interface Entrada {
  como: string
  rotulo: string
  email?: string
  senha?: string
  /** A sessão de um aparelho, que não tem senha. */
  renovacao?: string
}

/**
 * Nine bytes give 12 base64url characters, as every 3 bytes become 4, with no padding.
 */
const senhaNova = () => randomBytes(9).toString('base64url')

/** Cria uma conta para cada tipo de pessoa e devolve por onde cada uma entra. */
export async function criarEntradas(banco: Banco, contas: Contas, ambiente: string): Promise<Entrada[]> {
  const entradas: Entrada[] = []
  const caminho = (uid: string) => `orgs/${ambiente}/usuarios/${uid}`
  for (const { como, rotulo, nome, marcas, perfil } of TIPOS) {
    const email = `${como}@${ambiente}.example`
    const senha = senhaNova()
    // orgId joins the marcas only when there is a perfil. The 'contador' row therefore keeps just
    // its tipo and gets no document under usuarios.
    const { uid } = await contas.criar({
      email,
      senha,
      emailVerificado: true,
      marcas: { ...marcas, ...(perfil && { orgId: ambiente }) },
    })
    if (perfil) {
      const ficha = await banco.ler<{ nome: string }>(`orgs/${ambiente}/funcionarios/${perfil.funcionarioId}`)
      // The perfil is spread last, so its values win over the ones before it. The 'colaborador'
      // row has no nome and takes the one in the ficha of its funcionarioId.
      await banco.gravar(caminho(uid), { uid, nome: nome ?? ficha?.nome, email, ativo: true, demo: true, ...perfil })
    }
    entradas.push({ como, rotulo, email, senha })
  }
  const { conta, renovacao } = await contas.entrarAnonimo('demonstração')
  // The session opens before its account has an orgId, and claims travel inside the token, so the
  // entry hands out renovacao, with which a newer token can be requested.
  await contas.mudar(conta.uid, { marcas: { orgId: ambiente } })
  await banco.gravar(`orgs/${ambiente}/dispositivos/${TABLET}`, {
    nome: 'Relógio da Portaria',
    clienteId: 'cliente-03',
    postoId: 'posto-08',
    postosIds: ['posto-08'],
    ativo: true,
    demo: true,
  })
  await banco.gravar(caminho(conta.uid), {
    uid: conta.uid,
    nome: 'Relógio da Portaria',
    role: 'Dispositivo',
    dispositivoTipo: 'ponto',
    dispositivoId: TABLET,
    ativo: true,
    demo: true,
  })
  return [...entradas, { como: 'tablet', rotulo: 'Tablet de ponto', renovacao }]
}
