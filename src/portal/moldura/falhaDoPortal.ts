import { type ClasseDoErro, classeDoErro } from '@/sessao/erros/classes'

type Frase = (acao: string) => string

const FRASES: Partial<Record<ClasseDoErro, Frase>> = {
  'permission-denied': acao => `Você não pode ${acao} agora. Fale com o RH.`,
  unauthenticated: () => 'O seu acesso terminou. Saia do portal e entre de novo.',
  unavailable: acao => `Sem internet, não deu para ${acao}. Confira a conexão e tente de novo.`,
  'deadline-exceeded': acao => `Demorou demais para ${acao}. Tente de novo daqui a pouco.`,
  'resource-exhausted': () => 'Foram muitas tentativas seguidas. Espere alguns minutos e tente de novo.',
  'not-found': () => 'Isto não existe mais. Volte à lista e confira.',
}

/** A frase para quem trabalha, e não para quem está no escritório; `acao` a completa: "abrir esta parte". */
export const falhaDoPortal = (erro: unknown, acao: string): string =>
  (FRASES[classeDoErro(erro)] ?? (a => `Não deu para ${a}. Tente de novo daqui a pouco.`))(acao)

const DITAS_PELO_SERVIDOR: ReadonlySet<ClasseDoErro> = new Set([
  'failed-precondition',
  'invalid-argument',
  'permission-denied',
  'resource-exhausted',
  'not-found',
])

/** O que o servidor recusou já vem escrito para a pessoa; o resto tem a frase do portal. */
export function recusaDoPortal(erro: unknown, acao: string): string {
  const frase = String((erro as { message?: unknown } | null)?.message ?? '').trim()
  const serve = DITAS_PELO_SERVIDOR.has(classeDoErro(erro)) && frase && frase.toLowerCase() !== 'internal'
  return serve ? frase : falhaDoPortal(erro, acao)
}
