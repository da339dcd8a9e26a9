/*
 * Runs at server start and speaks through the dizer callback. It first makes sure the default
 * environment exists, then, if the demonstration is switched on, either creates it and lists its
 * logins or checks how old its examples are. What is already stored decides each branch, so a
 * restart creates nothing twice.
 */
import { randomBytes } from 'node:crypto'
import type { Servidor } from '@nuvem/servidor/servidor'
import { diasEntre } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { criarAmbiente } from '@/sessao/servidor/ambientes'
import type { Ambiente } from '@/sessao/tipos'
import { enderecoDoPrimeiroAdministrador } from '@/shell/entrada/enderecoInterno'
import { guardarPadroes } from '../clientes/servidor/padroesDoAmbiente'
import { abrirDemonstracao, comoSeEntra, guardarEntradas } from './demonstracao/entradas'

const COMO_ENTRAR = 'Na tela de entrada, escolha "E-mail" e use:'

/** O primeiro ambiente e quem o administra. A senha aparece aqui e em mais lugar nenhum. */
async function abrirPrimeiroAmbiente(servidor: Servidor, dizer: (frase: string) => void): Promise<void> {
  const id = servidor.ajustes.ambientePadrao
  // An existing environment ends it here: no new administrator or password on later starts.
  if (await servidor.banco.ler(`orgs/${id}`)) return
  // Nine random bytes give exactly 12 base64url characters, with no padding.
  const admin = { email: enderecoDoPrimeiroAdministrador(id), senha: randomBytes(9).toString('base64url') }
  await criarAmbiente(servidor, { id, nome: 'Minha empresa' }, { nome: 'Administrador', ...admin })
  // Logo a seguir: o que aqui falhasse levava consigo a senha.
  dizer(
    [
      `A sua empresa, ainda vazia (a senha não será mostrada de novo). ${COMO_ENTRAR}`,
      `  Administrador do sistema: ${admin.email}  ${admin.senha}`,
      '  Comece pela Central de Ajuda, em "Roteiro de implantação".',
      '  Esse endereço não recebe cartas: em "Usuários & Permissões", troque-o pelo seu, para recuperar a senha por ele.\n',
    ].join('\n'),
  )
  await guardarPadroes(servidor.banco, id)
}

/**
 * The limit itself still counts as recent: the reminder starts on day 8.
 */
const DIAS_ATE_ENVELHECER = 7

function lembrarDeSemear({ exemplosDe }: Ambiente, dizer: (frase: string) => void): void {
  // Without a seeding date there is no age to measure, so nothing is said.
  if (!exemplosDe || diasEntre(exemplosDe, hoje())! <= DIAS_ATE_ENVELHECER) return
  dizer(
    `A demonstração é de ${diaBr(exemplosDe)}. Para trazê-la para hoje, entre como Equipe da plataforma e use "Semear tudo".`,
  )
}

/** Deixa pronto para usar um servidor que acaba de ganhar a sua pasta de dados; nas outras vezes, só diz se os exemplos envelheceram. */
export async function prepararPrimeiraVez(servidor: Servidor, dizer: (frase: string) => void): Promise<void> {
  await abrirPrimeiroAmbiente(servidor, dizer)
  const { dados, demonstracao } = servidor.ajustes
  if (!demonstracao) return
  const aberta = await servidor.banco.ler<Ambiente>(`orgs/${AMBIENTE_DE_DEMONSTRACAO}`)
  // An open demonstration is never reseeded here, only reported when old.
  if (aberta) return lembrarDeSemear(aberta, dizer)
  dizer('Preparando a demonstração. Leva um minuto ou dois…\n')
  // Stays empty when the server has no data folder, and then the closing line about the file is
  // left out.
  let arquivo = ''
  const entradas = await abrirDemonstracao(servidor, hoje(), async todas => {
    if (dados) arquivo = await guardarEntradas(dados, todas)
  })
  // Order matters: the first line is shown alone as the suggested way in, and the rest go under
  // the second message.
  const linhas = entradas.flatMap(comoSeEntra)
  dizer(`PARA VER A DEMONSTRAÇÃO, cheia de dados de exemplo. ${COMO_ENTRAR}\n${linhas[0]}`)
  dizer(`A mesma demonstração, como a vê cada tipo de pessoa:\n${linhas.slice(1).join('\n')}`)
  if (arquivo) dizer(`  (também em ${arquivo})\n`)
}
