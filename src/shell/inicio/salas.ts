import {
  createContext,
  type FunctionComponent,
  type LazyExoticComponent,
  lazy,
  type ReactNode,
  useContext,
} from 'react'
import type { NomeDoAlcance } from '@/data/contador/alcances'

/** Só `tela` as faz: pelo nome, o aparelho guarda os arquivos de cada uma para quando não houver rede. */
export type Tela<Props = object> = LazyExoticComponent<FunctionComponent<Props>> & { readonly nome: string }

/** O que as salas entregam à casca, cada uma no seu `telas.ts`. */
export interface Salas {
  /** As telas de "/app/", pela chave. */
  telas: Readonly<Record<string, Tela>>
  /** Os lugares que uma sala ocupa fora de "/app/": o portal, o relógio, o console. Sem ela, estão em construção. */
  lugares: Partial<Lugares>
  /** O que outra sala desenha dentro da moldura do escritório. */
  pecas?: Partial<Pecas>
  /** Páginas que se abrem sem entrar, pelo caminho: um link de assinatura, um relatório mandado ao cliente. */
  publicas?: Readonly<Record<string, Tela>>
}

export interface Lugares {
  portal: Tela<{ orgId: string }>
  relogio: Tela
  relogioDeEventos: Tela
  parear: Tela
  meuEspelho: Tela
  painel: Tela
  console: Tela
  contador: Tela
}

export interface PropsDoContador {
  aoContar: (quantos: number) => void
}

export interface PropsDaBarra {
  aoAbrirMenu: () => void
}

export interface PropsDosPedidos {
  aoFechar: () => void
}

export interface PropsDoPedido extends PropsDosPedidos {
  alcance: NomeDoAlcance
  /** Em que tela a pessoa está, como se lê no menu. */
  tela: string
}

export interface Pecas {
  /** Diz à equipe da plataforma que ela está no ambiente de um cliente. */
  seloDoSuporte: Tela
  portaoDoSuporte: Tela<{ telaCheia?: boolean; recarregarAoLiberar?: boolean; children: ReactNode }>
  faixaDeExtratoAtrasado: Tela
  botaoDeAjuda: Tela
  buscaDoSistema: Tela
  /** Não desenha nada: liga a guarda dos campos que o contador mantém. */
  travaDoContador: Tela
  /** O que a equipe pede ao contador quando um campo é ele que o mantém, e o que já lhe pediu. */
  pedidoAoContador: Tela<PropsDoPedido>
  pedidosAoContador: Tela<PropsDosPedidos>
  /** Depois de uma mudança de escala, em qualquer tela, pergunta se a jornada do contrato muda junto. */
  avisoDaJornada: Tela
  /** Não desenha nada: diz ao menu quantos extratos esperam por esta pessoa. */
  contadorDaConciliacao: Tela<PropsDoContador>
  /** O mesmo, das mensagens entre a central e a rua que esta pessoa ainda não leu. */
  contadorDasMensagens: Tela<PropsDoContador>
  /** Para quem trabalha na rua: o alarme que a central manda, e a resposta a quem pergunta onde a pessoa está. */
  chamadosDaCentral: Tela
  /** O aplicativo de campo: as abas no pé da tela, e as cores que a empresa escolheu para ele. */
  barraDoCampo: Tela<PropsDaBarra>
  /** No alto do início dele, a empresa e a pessoa no lugar do nome da tela. */
  marcaDoCampo: Tela
  /** Não desenha nada: manda as fotos que esperam neste aparelho, ao abrir e quando o sinal volta. */
  envioDeFotos: Tela
  /** Não desenha nada: o mesmo, com o material entregue sem sinal. */
  envioDeDocumentos: Tela
  /** Não desenha nada: num telefone, deixa nele o que a própria pessoa precisa para bater o ponto sem sinal. */
  copiaParaBater: Tela
}

export const ContextoDasSalas = createContext<Salas>({ telas: {}, lugares: {} })
export const useSalas = (): Salas => useContext(ContextoDasSalas)

/** Telas do menu que ocupam a página inteira, fora de "/app/". */
const FORA_DO_ESCRITORIO: Readonly<Record<string, { caminho: string; lugar: keyof Lugares }>> = {
  'painel-tv': { caminho: '/tv', lugar: 'painel' },
  'meu-espelho': { caminho: '/meu-espelho', lugar: 'meuEspelho' },
}

export const caminhoFora = (key: string): string | undefined =>
  Object.hasOwn(FORA_DO_ESCRITORIO, key) ? FORA_DO_ESCRITORIO[key]!.caminho : undefined

/** Tudo o que uma permissão abre, dentro e fora do escritório. */
export const chavesDasTelas = ({ telas }: Salas): string[] => [
  ...Object.keys(telas),
  ...Object.keys(FORA_DO_ESCRITORIO),
]

export const telaDaChave = ({ telas, lugares }: Salas, key: string): Tela | undefined =>
  Object.hasOwn(FORA_DO_ESCRITORIO, key)
    ? (lugares[FORA_DO_ESCRITORIO[key]!.lugar] as Tela | undefined)
    : Object.hasOwn(telas, key)
      ? telas[key]
      : undefined

export const telaFeita = (salas: Salas, key: string): boolean => telaDaChave(salas, key) !== undefined

const jaBaixadas = new WeakMap<Tela, FunctionComponent>()
const aBaixar = new WeakMap<Tela, () => Promise<unknown>>()

/** Uma tela que só é baixada quando alguém a abre. */
export function tela<M, N extends keyof M & string>(carregar: () => Promise<M>, nome: N): Tela {
  const baixar = async () => {
    const Desenho = (await carregar())[nome] as FunctionComponent
    jaBaixadas.set(preguicosa, Desenho)
    return { default: Desenho }
  }
  const preguicosa: Tela = Object.assign(lazy(baixar), { nome })
  aBaixar.set(preguicosa, baixar)
  return preguicosa
}

export const telaBaixada = (qual: Tela): FunctionComponent | undefined => jaBaixadas.get(qual)

/** A que falha continua por baixar: quem a abrir tenta de novo, e diz o que houve. */
export const baixarTela = async (qual: Tela): Promise<unknown> =>
  aBaixar
    .get(qual)?.()
    .catch(() => {})
