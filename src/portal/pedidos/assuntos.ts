/*
 * Turns the company's configuration into the list of subjects that a person can open in the
 * portal. Types switched off are filtered out. Each remaining one joins its portal wording from
 * NO_PORTAL to the fields declared in PEDIDOS_POR_TIPO, which `pergunta` rewrites in the question
 * format. Nothing is validated here, and the result is built anew on each call.
 */
import { PEDIDOS_POR_TIPO } from './especies'
import {
  type CampoDoPedido,
  type ConfigDosPedidosDoPortal,
  TIPOS_DE_PEDIDO,
  type TipoDeCampoDoPedido,
  type TipoDePedidoDoPortal,
} from './tipos'

export const MAXIMO_DE_ANEXOS = 3

export interface PerguntaDoPortal {
  chave: string
  rotulo: string
  ajuda?: string
  obrigatoria: boolean
  maximo?: number
  tipo: 'escolha' | 'material' | 'texto_longo' | 'dia' | 'mes' | 'linha'
  opcoes?: readonly { valor: string; rotulo: string }[]
}

/** Um tipo de pedido, como o portal o oferece. */
export interface AssuntoDoPortal {
  tipo: TipoDePedidoDoPortal
  titulo: string
  descricao: string
  palavras: readonly string[]
  /** Ausente: este pedido não leva arquivos. */
  anexos?: { maximo: number; obrigatorio: boolean; dica?: string }
  perguntas: readonly PerguntaDoPortal[]
}

/**
 * Wording for the person who asks, kept apart from the `rotulo` of the species. The third item is
 * one string that assuntosAbertos splits on single spaces, so a double space would add an empty
 * word.
 */
const NO_PORTAL: Readonly<
  Record<TipoDePedidoDoPortal, readonly [titulo: string, descricao: string, palavras: string]>
> = {
  duvida: ['Outra dúvida', 'Escreva para o RH', 'pergunta falar rh ferias escala beneficio atestado medico doente'],
  pagamento: ['Algo errado no pagamento', 'Valor, desconto ou depósito', 'salario contracheque holerite dinheiro'],
  ponto_esquecido: ['Faltou uma batida', 'Esqueci ou não consegui bater o ponto', 'ponto horario entrada saida'],
  vale_cartao: ['Meu cartão não funciona', 'Vale-transporte, refeição ou alimentação', 'vt vr va saldo bilhete'],
  documento: ['Pedir um documento', 'Declaração, informe, contracheque antigo', 'papel comprovante imposto ppp'],
  uniforme_troca: [
    'Trocar uniforme ou equipamento',
    'Gasto, com defeito ou de outro tamanho',
    'bota camisa epi colete',
  ],
  material_perda: ['Perdi um material', 'Uniforme, rádio ou equipamento', 'roubo furto sumiu quebrou'],
  perda_do_celular: ['Perdi meu celular', 'Bloqueia o portal em todos os aparelhos', 'roubo furto bloquear senha'],
  conferencia_material: ['Conferir um material', 'Diga se está com você', 'uniforme entrega'],
}

/**
 * Both `horas` and `linha` become a plain line, so the question itself no longer says that hours
 * are expected; conferir checks that format when the answers arrive.
 */
const TIPO_DA_PERGUNTA: Readonly<Record<TipoDeCampoDoPedido, PerguntaDoPortal['tipo']>> = {
  opcao: 'escolha',
  material: 'material',
  texto: 'texto_longo',
  dia: 'dia',
  mes: 'mes',
  horas: 'linha',
  linha: 'linha',
}

/**
 * `ajuda` and `opcoes` are left out, not set to undefined, when the field has none. The option's
 * `id` becomes `valor`, which is what conferir later compares.
 */
const pergunta = ({ chave, rotulo, ajuda, obrigatorio, tipo, opcoes }: CampoDoPedido): PerguntaDoPortal => ({
  chave,
  rotulo,
  ...(ajuda && { ajuda }),
  obrigatoria: obrigatorio,
  tipo: TIPO_DA_PERGUNTA[tipo],
  ...(opcoes && { opcoes: opcoes.map(({ id, nome }) => ({ valor: id, rotulo: nome })) }),
})

/** O que a pessoa pode pedir, na ordem de sempre. */
export const assuntosAbertos = ({ tipos }: ConfigDosPedidosDoPortal): AssuntoDoPortal[] =>
  TIPOS_DE_PEDIDO.filter(tipo => tipos[tipo].ligado).map(tipo => {
    const [titulo, descricao, palavras] = NO_PORTAL[tipo]
    // `anexos` exists just when the configuration accepts files for the type, and a file is then
    // optional.
    return {
      tipo,
      titulo,
      descricao,
      palavras: palavras.split(' '),
      ...(tipos[tipo].aceitaAnexo && { anexos: { maximo: MAXIMO_DE_ANEXOS, obrigatorio: false } }),
      perguntas: PEDIDOS_POR_TIPO[tipo].campos.map(pergunta),
    }
  })
