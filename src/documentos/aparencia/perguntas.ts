/*
 * Writes the confirmation questions asked before a layout change takes effect or another paper is
 * opened, and resolves which paper an address refers to. The two theme questions receive the
 * papers that follow the theme and derive from that one list the count, the singular or plural
 * wording and the mention of Eventos, so the message and the details cannot disagree.
 */
import { LAYOUT_GERAL } from '@/data/papel/layouts'
import { type TipoDePapel, tipoDePapel } from '@/data/papel/tiposDePapel'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import type { ModoDoLayout } from './tipos'

/**
 * The general theme is tested first because it has a fixed label of its own; a type that
 * tipoDePapel does not know shows its raw id.
 */
export const nomeDoPapel = (papel: string): string =>
  papel === LAYOUT_GERAL ? 'Tema geral' : (tipoDePapel(papel)?.nome ?? papel)

/** O papel que um endereço da Central abre; sem dizer, ou com um que não existe, é o tema geral. */
export function papelDoEndereco(parametros: URLSearchParams): string {
  const pedido = parametros.get('r') ?? ''
  return tipoDePapel(pedido) ? pedido : LAYOUT_GERAL
}

const temEventos = (seguem: readonly TipoDePapel[]) => seguem.some(({ modulo }) => modulo === 'Eventos')
/**
 * Starts with a space and a dash because callers glue it straight onto a sentence, before the full
 * stop; with no Eventos paper it adds nothing.
 */
const comEventos = (seguem: readonly TipoDePapel[]): string =>
  temEventos(seguem) ? ' — inclusive os de Eventos (termo, conferência da casa, relatório da noite)' : ''

const afetados = (seguem: readonly TipoDePapel[]) => [
  { rotulo: 'Papéis afetados', valor: `${seguem.length} ${seguem.length === 1 ? 'papel' : 'papéis'}` },
  { rotulo: 'Inclui Eventos', valor: temEventos(seguem) ? 'sim' : 'não' },
]
const AVISO = 'Vale na hora, para quem imprimir a seguir.'

export function perguntaDoTemaGeral(modo: ModoDoLayout, seguem: readonly TipoDePapel[]): PedidoDeConfirmacao {
  // Any mode other than 'sistema' is worded as a change of design; the confirm label stays the
  // same in both cases.
  const desliga = modo === 'sistema'
  // One paper gives "1 papel que o segue", three give "3 papéis que o seguem"; zero takes the
  // plural.
  const quantos = `${seguem.length} ${seguem.length === 1 ? 'papel que o segue' : 'papéis que o seguem'}`
  return {
    titulo: desliga ? 'Voltar o tema geral ao padrão do sistema?' : 'Salvar o tema geral?',
    tom: 'atencao',
    mensagem: `O tema geral ${desliga ? 'volta ao padrão do sistema' : 'muda o desenho de'} ${quantos}${comEventos(seguem)}.`,
    detalhes: afetados(seguem),
    aviso: AVISO,
    confirmar: 'Salvar o tema geral',
    cancelar: 'Voltar',
  }
}

/**
 * seguem feeds the count and the details; the paper lending its design is named separately, as the
 * first detail.
 */
export function perguntaDoDesenhoComoTema(papel: string, seguem: readonly TipoDePapel[]): PedidoDeConfirmacao {
  const nome = nomeDoPapel(papel)
  const quem =
    seguem.length === 1 ? 'O papel que segue o tema passa' : `Os ${seguem.length} papéis que seguem o tema passam`
  return {
    titulo: `Usar o desenho de "${nome}" como tema geral?`,
    tom: 'atencao',
    mensagem: `${quem} a sair com este desenho${comEventos(seguem)}. Este papel continua com o dele.`,
    detalhes: [{ rotulo: 'Desenho de', valor: nome }, ...afetados(seguem)],
    aviso: AVISO,
    confirmar: 'Usar como tema geral',
    cancelar: 'Voltar',
  }
}

export const perguntaDeOutroPapel = (papel: string): PedidoDeConfirmacao => ({
  titulo: 'Abrir outro papel com alterações não salvas?',
  tom: 'atencao',
  mensagem:
    'As alterações deste layout ainda não foram salvas. Elas ficam guardadas neste navegador, e ao voltar a este papel a tela oferece recuperá-las.',
  detalhes: [{ rotulo: 'Papel aberto', valor: nomeDoPapel(papel) }],
  confirmar: 'Abrir outro papel',
  cancelar: 'Continuar editando',
})
