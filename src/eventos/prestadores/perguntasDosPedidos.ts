import type { Prestador } from '@/cadastro/prestador'
import { dataHoraBr } from '@/data/calendario/textos'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/Confirmacao'
import type { PedidoDeTexto } from '@/data/ui/janelas/perguntas'
import { normalizarChaveDaRemessa } from '@/financeiro/remessa/pagamentos'
import { chavePedida, finalEscondido, mesmoCpf, ROTULOS_DO_PIX } from './pixDoPrestador'

type Detalhes = NonNullable<PedidoDeConfirmacao['detalhes']>

export function detalhesDoPedido(ficha: Prestador): Detalhes {
  const pedido = ficha.alteracaoPendente
  if (!pedido) return []
  const { pixTipo = 'cpf', telefone, em } = pedido
  const pixChave = chavePedida(ficha)
  return [
    { rotulo: 'Prestador', valor: ficha.nome },
    ...(pixChave
      ? [{ rotulo: 'Chave PIX nova', valor: `${ROTULOS_DO_PIX[pixTipo] ?? pixTipo} ${finalEscondido(pixChave)}` }]
      : []),
    ...(telefone ? [{ rotulo: 'Telefone novo', valor: finalEscondido(telefone) }] : []),
    ...(dataHoraBr(em) ? [{ rotulo: 'Pedido em', valor: dataHoraBr(em) }] : []),
  ]
}

/** Quem já recebe na chave pedida; numa chave que é o CPF da própria pessoa, não se pergunta. */
export function donoDaChavePedida(ficha: Prestador, todos: readonly Prestador[]): Prestador | null {
  const { pixTipo, pixChave } = ficha.alteracaoPendente ?? {}
  if (!pixChave?.trim() || pixTipo === 'cpf') return null
  // Como o banco a lê: o mesmo celular, com e sem parênteses, também vira um pagamento só.
  const chave = normalizarChaveDaRemessa(pixChave, pixTipo)
  return todos.find(p => p.id !== ficha.id && normalizarChaveDaRemessa(p.pixChave, p.pixTipo) === chave) ?? null
}

export const perguntaDaChaveDeOutro = (ficha: Prestador, outro: Prestador): PedidoDeConfirmacao => ({
  titulo: 'A chave nova já é de outra pessoa',
  tom: 'atencao',
  mensagem: `A chave PIX pedida por ${ficha.nome} já é a chave de ${outro.nome}.`,
  detalhes: [...detalhesDoPedido(ficha), { rotulo: 'Já é a chave de', valor: outro.nome }],
  aviso: 'Duas pessoas na mesma chave viram um pagamento só na remessa.',
  confirmar: 'Aprovar mesmo assim',
  cancelar: 'Voltar',
})

const ROSTO_RECENTE_MS = 30 * 86_400_000

/** Quem refaz o rosto de uma ficha pode pedir por ela: as duas fotos seriam então da mesma pessoa, e nada provariam. */
function rostoRecente({ biometriaAtualizadaEm: refeitoEm, alteracaoPendente }: Prestador): string | false {
  const antesDoPedido = Date.parse(alteracaoPendente?.em ?? '') - Date.parse(refeitoEm ?? '')
  return (
    antesDoPedido < ROSTO_RECENTE_MS &&
    `O rosto deste cadastro é de ${dataHoraBr(refeitoEm)}: se foi outra pessoa que o tirou, as duas fotos são dela. Confirme com quem o fez.`
  )
}

/** Aprovar um pedido antigo desfaria o que a pessoa já acertou com o escritório. */
function trocadaEntretanto({ pixChave = '', alteracaoPendente: pedido }: Prestador): string | false {
  const conhecidas = [pedido?.chaveDeEntao, pedido?.pixChave].map(chave => normalizarChaveDaRemessa(chave))
  return (
    pedido?.chaveDeEntao !== undefined &&
    !conhecidas.includes(normalizarChaveDaRemessa(pixChave)) &&
    `A chave desta ficha já mudou depois do pedido, para ${finalEscondido(pixChave)}: aprovar tira essa.`
  )
}

/** Quem corrige o CPF de quem pediu a chave do tipo CPF escolhe para onde vai o dinheiro dela. */
function cpfDeOutroNumero(ficha: Prestador): string | false {
  const pedido = ficha.alteracaoPendente
  return (
    pedido?.pixTipo === 'cpf' &&
    !mesmoCpf(chavePedida(ficha), pedido.pixChave) &&
    `O CPF desta ficha mudou depois do pedido, e a chave passa a ser o de agora, ${finalEscondido(ficha.cpf)}. Confirme-o com a pessoa.`
  )
}

export const perguntaDeAprovar = (ficha: Prestador): PedidoDeConfirmacao => ({
  titulo: `Aprovar a troca de ${ficha.nome}?`,
  tom: 'atencao',
  mensagem: 'Confira a foto do pedido com o retrato do cadastro. Na dúvida, ligue para o telefone antigo antes.',
  detalhes: detalhesDoPedido(ficha),
  aviso:
    [
      trocadaEntretanto(ficha),
      cpfDeOutroNumero(ficha),
      rostoRecente(ficha),
      !!ficha.alteracaoPendente?.pixChave && 'Depois de aprovada, os próximos pagamentos já saem na chave nova.',
    ]
      .filter(Boolean)
      .join(' ') || undefined,
  confirmar: 'Aprovar a troca',
  cancelar: 'Voltar',
})

export const perguntaDeRecusar = (ficha: Prestador): PedidoDeTexto => ({
  titulo: `Recusar o pedido de ${ficha.nome}?`,
  tom: 'perigo',
  mensagem: 'O cadastro continua como está: os pagamentos seguem na chave e no telefone atuais.',
  detalhes: detalhesDoPedido(ficha),
  rotulo: 'Motivo da recusa',
  ajuda: 'Fica no histórico do prestador.',
  minimo: 5,
  confirmar: 'Recusar o pedido',
  cancelar: 'Voltar',
})
