import type { Dia, Mes } from '@/data/calendario/dias'
import type { AmbienteDaNota, ProvedorDaNota } from '../fiscal/dadosFiscaisDaEmpresa'
import type { RegimeDaNota } from '../fiscal/tipos'

export interface EnderecoDoTomador {
  cep: string
  logradouro: string
  numero: string
  complemento: string
  bairro: string
  municipioIbge: string
  uf: string
}

export interface ValoresDaNota {
  servicoCentavos: number
  baseIssCentavos: number
  /** Nulo quando o ISS vai dentro do DAS do Simples. */
  issPct: number | null
  issCentavos: number
  issRetido: boolean
  inssCentavos: number
  irrfCentavos: number
  pisCentavos: number
  cofinsCentavos: number
  csllCentavos: number
  totalRetidoCentavos: number
  liquidoCentavos: number
}

/** Só informa: a nota leva os códigos, e a conta é do governo. Alíquota nula é a que ainda não foi publicada. */
export interface IbsCbsDaNota {
  cst: string
  cClassTrib: string
  cIndOp: string
  cbsPct: number | null
  cbsCentavos: number
  ibsUfPct: number | null
  ibsUfCentavos: number
  ibsMunPct: number | null
  ibsMunCentavos: number
}

export interface RascunhoDaNota {
  competencia: Mes
  dataCompetencia: Dia
  ambiente: AmbienteDaNota
  provedor: ProvedorDaNota
  prestador: {
    razaoSocial: string
    cnpj: string
    inscricaoMunicipal: string
    municipioIbge: string
    regimeId: RegimeDaNota['id']
  }
  tomador: {
    razaoSocial: string
    tipo: 'cpf' | 'cnpj'
    documento: string
    email?: string
    endereco?: EnderecoDoTomador
  }
  servico: {
    itemLc116: string
    cTribNac: string
    nbs?: string
    cTribMun?: string
    descricao: string
    municipioPrestacaoIbge: string
    municipioPrestacaoNome: string
    ufPrestacao: string
  }
  valores: ValoresDaNota
  ibscbs?: IbsCbsDaNota
}

export interface ProblemaDaNota {
  nivel: 'bloqueia' | 'aviso'
  texto: string
  comoCorrigir: string
  origem?: 'base'
  /** O que vem depois de "/app/". */
  tela?: string
}
