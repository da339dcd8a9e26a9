import type { ComValeDesde } from '@nuvem/comum/anteriores'
import type { MarcaDeEscrita } from '@nuvem/comum/valores'
import type { ComponentType } from 'react'
import type { Dia } from '@/data/calendario/dias'
import type { Conferencia } from '@/escalas/lotar/useConferenciaDaLotacao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { CampoDigitado } from '../camposDaFicha'
import type { ParametrosDoDp } from '../parametros'
import type { Empresa, Funcionario, ValeTransporteDaFicha } from '../tipos'
import type { RascunhoDoEsocial } from './blocoEsocial'
import type { ParteComPassado } from './mudancasComPassado'
import type { DesdeQuandoDaParte } from './useDesdeQuandoDaFicha'
import type { MudancaEmCurso } from './useMudancaDoContrato'

export type ChaveDaAba =
  | 'identificacao'
  | 'pessoais'
  | 'endereco'
  | 'contrato'
  | 'documentos'
  | 'beneficios'
  | 'ferias'
  | 'ausencias'
  | 'escala-zerada'
  | 'frequencia'
  | 'rescisao'
  | 'historico'

type SemCentavos<C extends string> = C extends `${infer Nome}Centavos` ? Nome : C

/** Os campos que a pessoa edita como texto e só viram número ao salvar. */
export type TextosDaFicha = Record<SemCentavos<CampoDigitado>, string>

export type FormularioDaFicha = Omit<Funcionario, 'id' | CampoDigitado | 'valeTransporte' | 'esocial'> &
  TextosDaFicha & { esocial?: RascunhoDoEsocial }

export type MudancaDaFicha = Partial<FormularioDaFicha> | ((form: FormularioDaFicha) => Partial<FormularioDaFicha>)

export type FormularioDaLotacao = Required<
  Pick<
    Lotacao,
    | 'postoId'
    | 'tipoJornada'
    | 'diasFolga'
    | 'horaEntrada'
    | 'horaSaida'
    | 'diaBase'
    | 'dispositivosPermitidos'
    | 'pontoLivre'
    | 'almocoFixo'
    | 'almocoSaida'
    | 'almocoVolta'
  >
> & { toleranciaAtrasoMin: string; minutosParaFalta: string; intervaloMin: string }

/** Campos a gravar direto no registro; `apagarCampo()` tira um. */
export type MudancaDoRegistro = ComValeDesde<{ [C in keyof Funcionario]?: Funcionario[C] | MarcaDeEscrita | null }>

/** O que esta pessoa pode fazer na ficha. O servidor confere de novo. */
export interface DireitosNaFicha {
  /** Lê documentos, salário e família; sem isto, `guardada` traz só os campos do quadro da equipe. */
  lerTudo: boolean
  editar: boolean
  lotacao: boolean
  foto: boolean
  /** Trocar a conta em que alguém já recebe. */
  banco: boolean
  /** Mudar o que só o governo pede. */
  esocial: boolean
}

/** A ficha aberta, como toda aba a recebe. Uma aba não grava a ficha: muda o formulário, e a moldura salva tudo. */
export interface FichaAberta {
  /** Nulo enquanto a pessoa ainda não foi gravada. */
  id: string | null
  /** O registro como está guardado agora, ao vivo. */
  guardada: Funcionario | null
  form: FormularioDaFicha
  /** A forma com função serve a respostas que chegam depois: ela recebe o formulário como está nesse momento. */
  mudar: (mudanca: MudancaDaFicha) => void
  lotacao: FormularioDaLotacao
  mudarLotacao: (mudanca: Partial<FormularioDaLotacao>) => void
  /** O salário à vista é o do cargo: a ficha ainda não tem o seu. */
  salarioDoCargo: boolean
  /** A lotação como está guardada agora; ausente para quem não tem. */
  lotacaoGuardada: Lotacao | undefined
  /** Todas as da pessoa, com as encerradas. */
  lotacoes: readonly Lotacao[]
  /** Desde quando vale a escala mexida, e o que a lei diz dela. */
  conferencia: Conferencia
  mudancaDoContrato: MudancaEmCurso
  desdeQuando: Readonly<Record<ParteComPassado, DesdeQuandoDaParte>>
  /** O dia em que começa o contrato de quem recebia por diária; nulo, se o formulário não contrata ninguém. */
  contratadaEm: Dia | null
  /** O posto que a pessoa tinha quando a ficha foi aberta. */
  postoAoAbrir: string
  vale: ValeTransporteDaFicha
  mudarVale: (vale: ValeTransporteDaFicha) => void
  /**
   * Grava já, fora do formulário, o que tem o seu próprio botão. O que estava por salvar continua por salvar. Falha como
   * `updateItem`: quem chama diz o que houve.
   */
  gravarAgora: (mudanca: MudancaDoRegistro, aviso: string) => Promise<void>
  /** A foto escolhida e ainda não salva. */
  fotoNova: Blob | null
  trocarFoto: (foto: Blob | null) => void
  parametros: ParametrosDoDp
  empresas: readonly Empresa[]
  postos: readonly Posto[]
  /** Erros do último salvamento, por campo. */
  erros: Readonly<Partial<Record<string, string>>>
  irParaAba: (aba: ChaveDaAba) => void
  pode: DireitosNaFicha
}

export interface PropsDaAba {
  ficha: FichaAberta
}

/** O que uma sala que a ficha não conhece põe no fim de uma aba, pelo `naFicha.ts` dela. */
export type PartesNaFicha = Partial<Record<ChaveDaAba, readonly ComponentType<PropsDaAba>[]>>
