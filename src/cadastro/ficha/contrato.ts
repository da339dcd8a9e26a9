import type { Lotacao, Posto } from '../../escalas/tipos'
import type { ParametrosDoDp } from '../../folha/parametros'
import type { Empresa, Funcionario, ValeTransporteDaFicha } from '../tipos'

export type ChaveDaAba =
  | 'identificacao'
  | 'pessoais'
  | 'endereco'
  | 'contrato'
  | 'documentos'
  | 'beneficios'
  | 'ferias'
  | 'frequencia'
  | 'rescisao'
  | 'historico'

/** Os campos que a pessoa edita como texto e só viram número ao salvar. */
export interface TextosDaFicha {
  salario: string
  dependentesIrrf: string
  pensaoAlimenticia: string
  experienciaDias: string
  experienciaProrrogacaoDias: string
  adiantamentoQuinzenalPct: string
}

type CampoDeTexto =
  | 'id'
  | 'salarioCentavos'
  | 'dependentesIrrf'
  | 'pensaoAlimenticiaCentavos'
  | 'experienciaDias'
  | 'experienciaProrrogacaoDias'
  | 'adiantamentoQuinzenalPct'
  | 'valeTransporte'

export type FormularioDaFicha = Omit<Funcionario, CampoDeTexto> & TextosDaFicha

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
    | 'almocoFixo'
    | 'almocoSaida'
    | 'almocoVolta'
  >
> & { toleranciaAtrasoMin: string; minutosParaFalta: string; intervaloMin: string }

/** A ficha aberta, como toda aba a recebe. Uma aba não grava a ficha: muda o formulário, e a moldura salva tudo. */
export interface FichaAberta {
  /** Nulo enquanto a pessoa ainda não foi gravada. */
  id: string | null
  /** O registro como está guardado agora, ao vivo. */
  guardada: Funcionario | null
  form: FormularioDaFicha
  mudar: (mudanca: Partial<FormularioDaFicha>) => void
  lotacao: FormularioDaLotacao
  mudarLotacao: (mudanca: Partial<FormularioDaLotacao>) => void
  /** O posto que a pessoa tinha quando a ficha foi aberta. */
  postoAoAbrir: string
  vale: ValeTransporteDaFicha
  mudarVale: (vale: ValeTransporteDaFicha) => void
  /** Grava já, fora do formulário, o que tem o seu próprio botão; o formulário aberto continua como está. */
  gravarAgora: (mudanca: Partial<Funcionario>, aviso: string) => Promise<void>
  parametros: ParametrosDoDp
  empresas: readonly Empresa[]
  postos: readonly Posto[]
  /** Erros do último salvamento, por campo. */
  erros: Readonly<Partial<Record<string, string>>>
  irParaAba: (aba: ChaveDaAba) => void
}

export interface PropsDaAba {
  ficha: FichaAberta
}
