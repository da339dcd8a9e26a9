import { ErroDaNuvem } from '../comum/erros'

const SEM_LUGAR = (onde: string) =>
  `Não consigo gravar em ${onde}. Confira as permissões da pasta, ou escolha outra com DADOS.`

const SEM_BANCO = () => 'Não consigo entrar no banco de DATABASE_URL. Confira o endereço, o usuário e a senha.'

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
  // Do PostgreSQL: usuário ou senha errados, e banco que não existe.
  '28P01': SEM_BANCO,
  '28000': SEM_BANCO,
  '3D000': SEM_BANCO,
  ENOSPC: () => 'O disco está cheio.',
}

/** O que impede o servidor de abrir, dito a quem o instala; o que não se conhece vai com a pilha inteira. */
export function porQueNaoAbriu(erro: unknown): string {
  if (erro instanceof ErroDaNuvem) return erro.message
  if (!(erro instanceof Error)) return String(erro)
  const { code, syscall, port, path } = erro as NodeJS.ErrnoException & { port?: number }
  if (syscall === 'listen' && code === 'EACCES')
    return `O sistema não deixa este usuário abrir a porta ${port}. Escolha outra com PORT.`
  const frase = code && Object.hasOwn(FRASES, code) && FRASES[code]
  return frase ? frase(String(port ?? path)) : (erro.stack ?? erro.message)
}
