import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { ChaveDoCampo } from './modelo/catalogoDeCampos'

export type Face = 'frente' | 'verso'
export type Forma = 'retangulo' | 'elipse' | 'linha' | 'onda' | 'diagonal'
export type Alinhamento = 'esquerda' | 'centro' | 'direita'

/** Uma cor só, ou um degradê no ângulo dado. */
export type Preenchimento = string | { cor: string; cor2: string; angulo: number }

/**
 * Posição e tamanho em porcentagem do cartão; letra, borda e cantos em centésimos da altura dele: o desenho guarda as
 * proporções quando o cartão muda de tamanho.
 */
export interface ElementoDoCracha {
  id: string
  face: Face
  tipo: 'campo' | 'forma' | 'imagem'
  campo?: ChaveDoCampo
  forma?: Forma
  x: number
  y: number
  largura: number
  altura: number
  /** Em graus, no sentido do relógio, em torno do centro. */
  rotacao: number
  opacidade: number
  oculto: boolean
  travado: boolean
  tamanho: number
  cor: string
  peso: number
  italico: boolean
  fonte: string
  espacamento: number
  maiusculas: boolean
  alinhamento: Alinhamento
  comRotulo: boolean
  rotulo?: string
  /** Nulo: segue o texto. O mesmo vale para os três seguintes. */
  rotuloCor: string | null
  rotuloTamanho: number | null
  rotuloPeso: number | null
  rotuloMaiusculas: boolean | null
  variasLinhas: boolean
  ajustar: boolean
  conteudo?: string
  nome?: string
  preenchimento: string | null
  espessuraBorda: number
  corBorda: string | null
  raio: number
  amplitude: number
  ondas: number
  inverter: boolean
  contorno: boolean
  tracejado: boolean
  imagemUrl?: string | null
}

export interface ModeloDeCracha {
  id: string
  nome: string
  empresaId: string
  orientacao: 'retrato' | 'paisagem'
  larguraMm: number
  alturaMm: number
  fundoFrente: string | null
  fundoVerso: string | null
  fundoCorFrente: Preenchimento | null
  fundoCorVerso: Preenchimento | null
  /** O crachá é o do vigilante, com o que a lei exige dele. */
  paraVigilante: boolean
  padrao: boolean
  origemPronto?: string
  atualizadoEm?: string
  /** O último da lista fica por cima. */
  campos: ElementoDoCracha[]
}

export interface AssinaturaDoCracha {
  nome: string
  cargo?: string
  rubricaDataUrl: string
  atualizadaEm: string
  atualizadaPor: string
}

/** `config/crachas`. */
export interface CrachasConfig {
  modelos?: unknown[]
  /** Por empresa. */
  assinaturas?: Record<string, AssinaturaDoCracha>
}

/** Quem autentica o crachá, como sai embaixo da assinatura. */
export type QuemAutentica = Pick<AssinaturaDoCracha, 'nome' | 'cargo'>

export interface DadosDoCracha {
  funcionario?: Partial<Funcionario>
  empresa?: Partial<Empresa>
  emissaoISO?: Dia
  fotoUrl?: string | null
  assinaturaDataUrl?: string | null
  /** A mesma, em cada cor clara que o modelo lhe dá. */
  assinaturasClaras?: ReadonlyMap<string, string>
  quemAutentica?: QuemAutentica | null
  /** O desenho do QR, sem margem. */
  qrSvg?: string | null
}

/** Coleção `crachas_emitidos`: só o servidor a vê. Guarda o que foi impresso, para quem confere comparar. */
export interface CrachaEmitido {
  id: string
  loteId: string
  funcionarioId: string
  empresaId: string
  modeloId: string
  emissaoISO: Dia
  registradoEm: string
  registradoPor: string
  impresso: {
    nome: string
    funcao: string
    empresa: string
    /** Só no crachá de vigilante. */
    cnv?: string
    cnvValidade?: Dia
  }
  revogadoEm?: string
  revogadoPor?: string
  /** A ficha dele juntou-se à de um contrato mais novo: o seu acabou neste dia. */
  contratoAcabouEm?: Dia
}
