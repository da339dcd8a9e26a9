import { primeiroNome } from '@/data/texto/basico'
import { palavrasDaSenha } from '@/usuarios/convite/senha'

const PALAVRAS = [
  ...palavrasDaSenha,
  'Ilha',
  'Monte',
  'Vale',
  'Mata',
  'Fonte',
  'Orvalho',
  'Brisa',
  'Coral',
  'Duna',
  'Gruta',
  'Jardim',
  'Lua',
  'Ninho',
  'Porto',
  'Raiz',
  'Semente',
] as const

/** Abre um ambiente inteiro: mais longa que a de uma pessoa só, e ainda fácil de ditar. */
export function gerarSenhaDoNovoCliente(): string {
  const [a = 0, b = 0, c = 0, numero = 0] = crypto.getRandomValues(new Uint32Array(4))
  return [...[a, b, c].map(sorteado => PALAVRAS[sorteado % PALAVRAS.length]), 1000 + (numero % 9000)].join('-')
}

interface AcessoDoCliente {
  nome: string
  empresa: string
  link: string
  email: string
  senha?: string
  /** Ainda não tem senha: cria a sua pelo código que chega no e-mail. */
  primeiroAcesso?: boolean
}

function linhaDaSenha({ senha, primeiroAcesso }: AcessoDoCliente): string {
  if (senha) return `Senha provisória: ${senha}`
  return primeiroAcesso
    ? 'Primeiro acesso: na tela de entrar, toque em "Esqueci a senha". Chega um código neste e-mail e você cria a sua senha.'
    : 'Senha: a que você já usa. Esqueceu? Toque em "Esqueci a senha" na tela de entrar.'
}

/** A mensagem que a equipe manda a quem administra um cliente. */
export function textoDoAcessoDoCliente(acesso: AcessoDoCliente): string {
  const { nome, empresa, link, email, senha } = acesso
  const chamado = primeiroNome(nome)
  const linhas = [
    `Olá${chamado && `, ${chamado}`}! O acesso de ${empresa} ao sistema está pronto.`,
    '',
    `Entrar: ${link}`,
    `E-mail: ${email}`,
    linhaDaSenha(acesso),
    '',
    senha ? 'Troque a senha no primeiro acesso: botão Trocar Senha, no pé do menu da esquerda.' : '',
    'Por onde começar: menu da esquerda, Central de Ajuda, Roteiro de implantação. Ele mostra cada passo e onde clicar.',
  ]
  return linhas.filter((linha, i) => linha || linhas[i - 1]).join('\n')
}

export const linkDeEntrada = (origem: string, orgId: string): string => `${origem}/login?empresa=${orgId}`
