import { ErroDaNuvem } from '../comum/erros'
import { ehPastaRecusada } from './armazem/discoCheio'

const SEM_LUGAR = (onde: string) =>
  `Não consigo gravar em ${onde}. Confira as permissões da pasta, ou escolha outra com DADOS.`

const SEM_BANCO = () => 'Não consigo entrar no banco de DATABASE_URL. Confira o endereço, o usuário e a senha.'

const SEM_DIREITO = () =>
  'O usuário de DATABASE_URL não pode mexer neste banco. Ele tem de ser o dono do banco, e de tudo o que se repôs nele.'

const FRASES: Record<string, (onde: string) => string> = {
  EADDRINUSE: porta => `A porta ${porta} já está em uso. Feche o outro programa, ou escolha outra com PORT.`,
  EACCES: SEM_LUGAR,
  EPERM: SEM_LUGAR,
  EROFS: SEM_LUGAR,
  ENOTDIR: SEM_LUGAR,
  EEXIST: SEM_LUGAR,
  ECONNREFUSED: SEM_BANCO,
  ENOTFOUND: SEM_BANCO,
  ETIMEDOUT: SEM_BANCO,
  EHOSTUNREACH: SEM_BANCO,
  ENETUNREACH: SEM_BANCO,
  // Do PostgreSQL: usuário ou senha errados, e banco que não existe.
  '28P01': SEM_BANCO,
  '28000': SEM_BANCO,
  '3D000': SEM_BANCO,
  '42501': SEM_DIREITO,
  // Uma tabela com um nome dos nossos, mas sem as nossas colunas.
  '42703': () => 'O banco de DATABASE_URL tem tabelas de outro programa. Crie um só para este sistema.',
  '53300': () => 'O PostgreSQL não aceita mais conexões. Aumente max_connections, ou feche outro programa.',
  '57P03': () => 'O PostgreSQL ainda está abrindo. Tente de novo em instantes.',
  ENOSPC: () => 'O disco está cheio.',
}

/** SQLITE_PERM, SQLITE_READONLY e SQLITE_CANTOPEN: quase sempre, um arquivo que ficou de outro usuário, ou um disco montado só para leitura. */
const BANCO_DE_OUTRO = new Set([3, 8, 14])

/** O que impede o servidor de abrir, dito a quem o instala; o que não se conhece vai com a pilha inteira. */
export function porQueNaoAbriu(erro: unknown): string {
  if (erro instanceof ErroDaNuvem) return erro.message
  if (!(erro instanceof Error)) return String(erro)
  const { code, syscall, port, path, errcode } = erro as NodeJS.ErrnoException & { port?: number; errcode?: number }
  if (errcode && BANCO_DE_OUTRO.has(errcode & 0xff))
    return 'Não consigo gravar no banco da pasta DADOS. Todos os arquivos dela têm de ser do usuário que abre o servidor, e o disco tem de aceitar gravações.'
  if (syscall === 'listen' && code === 'EACCES')
    return `O sistema não deixa este usuário abrir a porta ${port}. Escolha outra com PORT.`
  if (ehPastaRecusada(erro)) return SEM_LUGAR(String(path))
  // O endereço de DATABASE_URL é de um computador que não responde nada.
  if (erro.message === 'timeout expired') return SEM_BANCO()
  const frase = code && Object.hasOwn(FRASES, code) && FRASES[code]
  return frase ? frase(String(port ?? path)) : (erro.stack ?? erro.message)
}
