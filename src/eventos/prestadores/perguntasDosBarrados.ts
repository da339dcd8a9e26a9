/*
 * Prepares the texts for deciding on a registration that was held back: accept it, free the link,
 * ask for a better photo or refuse. Nothing is carried out here; each function turns the case into
 * a question for the confirmation window or into a message. Two signs shape them: how near the
 * face is to another registration, and whether that other one is blocked.
 */
import { LIMIAR_DE_DUPLICIDADE } from '@/data/rosto/duplicidadeFacial'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/Confirmacao'
import type { BloqueioDeCadastro } from '../tipos'

/**
 * A smaller distance means a closer face. The limit itself is already outside, and a case with no
 * distance is not near.
 */
const rostoPerto = ({ distancia }: BloqueioDeCadastro): boolean =>
  typeof distancia === 'number' && distancia < LIMIAR_DE_DUPLICIDADE

/** O que a coordenação tem de saber do rosto antes de decidir. */
export const parecidoCom = (caso: BloqueioDeCadastro): string | null =>
  typeof caso.distancia === 'number' && (rostoPerto(caso) || caso.matchBloqueado)
    ? `Rosto parecido com ${caso.matchNome || 'outra pessoa'}${caso.matchBloqueado ? ', que está com o cadastro bloqueado' : ''} (distância ${caso.distancia.toFixed(3)})`
    : null

/**
 * Returns the warning or undefined, so the result can go straight into `aviso` and also serve as a
 * yes or no. It does not depend on the distance.
 */
const podeSerOBloqueado = ({ matchBloqueado, matchNome }: BloqueioDeCadastro): string | undefined =>
  matchBloqueado
    ? `${matchNome || 'A pessoa parecida'} está com o cadastro bloqueado. Se for a mesma pessoa com outro CPF, não aceite.`
    : undefined

/**
 * A list of one or none, to be spread into the details: without a masked CPF the row disappears
 * instead of showing blank.
 */
const cpfDe = ({ cpfMascarado }: BloqueioDeCadastro) => (cpfMascarado ? [{ rotulo: 'CPF', valor: cpfMascarado }] : [])

/**
 * Either sign raises the tone to attention and adds the rows about the similar face. The blocked
 * warning takes precedence over the one about nearness, because a person returning under another
 * CPF is a reason not to accept, while a near face mainly makes the door ask for the CPF. With
 * neither sign there is no warning.
 */
export function perguntaDeAceitar(caso: BloqueioDeCadastro): PedidoDeConfirmacao {
  const perto = rostoPerto(caso)
  const bloqueado = podeSerOBloqueado(caso)
  const parecido = caso.matchNome || 'outra pessoa'
  return {
    titulo: `Cadastrar ${caso.nome} agora?`,
    tom: perto || bloqueado ? 'atencao' : 'info',
    mensagem:
      'A ficha entra no sistema com o que a pessoa preencheu (funções, PIX, CNV) e com o rosto que ela leu — ela NÃO precisa refazer nada.',
    detalhes: [
      { rotulo: 'Nome', valor: caso.nome },
      ...cpfDe(caso),
      ...(perto || bloqueado
        ? [
            { rotulo: 'Rosto parecido com', valor: parecido },
            { rotulo: 'Distância', valor: caso.distancia!.toFixed(3) },
          ]
        : []),
    ],
    aviso:
      bloqueado || !perto
        ? bloqueado
        : `Este rosto fica muito perto do cadastro de ${parecido}: o totem pode não conseguir separar os dois na porta e vai pedir o CPF. Se as fotos forem ruins, o melhor é "Refazer (foto melhor)".`,
    confirmar: 'Cadastrar agora',
  }
}

/**
 * The opening sentence depends on the decision: a refused case says it was not accepted, and any
 * other is described as an old one that did not keep the answers. Both end the same way, with
 * everything to be filled in again.
 */
export const perguntaDeLiberar = (caso: BloqueioDeCadastro): PedidoDeConfirmacao => ({
  titulo: `Liberar o link para ${caso.nome}?`,
  tom: 'info',
  mensagem: `${caso.decisao === 'recusado' ? 'Este cadastro não foi aceito' : 'Este caso é antigo e não guardou o que a pessoa preencheu'}. Liberando, a próxima tentativa dela pelo link passa uma vez, mas ela vai ter que preencher tudo de novo.`,
  detalhes: [{ rotulo: 'Nome', valor: caso.nome }, ...cpfDe(caso)],
  aviso: podeSerOBloqueado(caso),
  confirmar: 'Liberar o link',
})

/**
 * Confirming promises two things, freeing the link and opening WhatsApp; both are left to the
 * caller, as this gives only the question. The phone is listed when there is one.
 */
export const perguntaDaFotoMelhor = (caso: BloqueioDeCadastro): PedidoDeConfirmacao => ({
  titulo: `Pedir foto melhor para ${caso.nome}?`,
  tom: 'info',
  mensagem:
    'Eu libero a próxima tentativa pelo link e abro o WhatsApp com o recado pronto, explicando como tirar a foto.',
  detalhes: [
    { rotulo: 'Nome', valor: caso.nome },
    ...(caso.telefone ? [{ rotulo: 'Telefone', valor: caso.telefone }] : []),
  ],
  aviso: podeSerOBloqueado(caso),
  confirmar: 'Liberar e abrir o WhatsApp',
})

/**
 * The name goes in as received, so the greeting uses whatever form the caller passes.
 */
export const recadoDaFotoMelhor = (nome: string): string =>
  `Oi ${nome}! Seu cadastro precisa de uma foto melhor. Refaça pelo MESMO link, com o celular na ALTURA DOS OLHOS (não de baixo para cima), rosto de frente, em lugar claro e sem boné/óculos escuros. É essa foto que vai liberar sua entrada nos eventos.`

/**
 * The person deciding is shown their own name before confirming; when it is blank, the
 * coordination is named instead.
 */
export const perguntaDeNaoAceitar = (caso: BloqueioDeCadastro, quem: string): PedidoDeConfirmacao => ({
  titulo: `Não aceitar o cadastro de ${caso.nome}?`,
  tom: 'perigo',
  mensagem: 'O cadastro continua barrado, e fica registrado que foi você quem decidiu.',
  detalhes: [
    { rotulo: 'Nome', valor: caso.nome },
    ...cpfDe(caso),
    { rotulo: 'Decidido por', valor: quem || 'coordenação' },
  ],
  aviso: 'O que a pessoa preencheu é apagado, com o telefone e a foto. O nome fica, entre os não aceitos.',
  confirmar: 'Não aceitar o cadastro',
  cancelar: 'Voltar',
})
