import type { JornadaDoContrato } from '@/cadastro/contrato/tipos'
import type { DependenteDoEsocial, EsocialDaFicha } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'

type Textos<Campo extends string> = Partial<Record<Campo, string>>

export const ACESSOS_POR_DIA = 10

/** Dois instantes ISO, de recepção no governo. */
export interface Janela {
  de: string
  ate: string
}

export interface Busca {
  /** O que falta perguntar, na ordem; nula é a pergunta sem datas, que só as tabelas aceitam. */
  janelas: (Janela | null)[]
  feitas: number
  achados: number
}

/** Coleção `esocial_baixas`, com o id da empresa. Só o servidor grava esta e as duas seguintes. */
export interface BaixaDoEsocial {
  id: string
  /** O governo conta os acessos por empregador, e matriz e filiais são um só. */
  raiz: string
  situacao: 'andando' | 'concluida'
  teto: number
  acessos: { dia: Dia; quantos: number } | null
  /** O dia em que o governo mandou parar. */
  paradaEm?: Dia
  rubricas: Busca
  ultimoErro: string | null
  /** Mudá-la põe o servidor para trabalhar. */
  chamada: string
}

/** Coleção `esocial_baixa_pessoas`. */
export interface PessoaDaBaixa extends Busca {
  id: string
  empresaId: string
  cpf: string
  nome: string | null
  funcionarioId: string | null
}

export interface TrabalhadorNoGoverno
  extends Textos<
    'nome' | 'nmSoc' | 'sexo' | 'racaCor' | 'estCiv' | 'grauInstr' | 'dtNascto' | 'paisNascto' | 'paisNac'
  > {
  endereco?: Textos<'logradouro' | 'numero' | 'complemento' | 'bairro' | 'cep' | 'codMunic' | 'uf'>
  deficiencia?: EsocialDaFicha['deficiencia']
  dependentes?: DependenteDoEsocial[]
  dependentesIrrf?: number | string
}

export interface ContratoNoGoverno extends Textos<'cargo' | 'categoria'> {
  salarioCentavos?: number
  jornada?: JornadaDoContrato
}

interface Sindicato {
  dtBase?: number
  cnpjSindCategProf?: string
}

export interface ConteudosBaixados {
  admissao: Sindicato &
    Textos<'matricula' | 'dtAdm' | 'cadIni'> & {
      trabalhador?: TrabalhadorNoGoverno
      contrato?: ContratoNoGoverno
      sucessao?: Textos<'cnpjAnterior' | 'matricAnt' | 'dtTransf'>
    }
  alteracaoCadastral: Textos<'dtAlteracao'> & { trabalhador?: TrabalhadorNoGoverno }
  alteracaoContratual: Sindicato & Textos<'dtAlteracao' | 'matricula'> & { contrato?: ContratoNoGoverno }
  desligamento: Textos<'dtDeslig' | 'mtvDeslig' | 'matricula'>
  remuneracao: Textos<'perApur'> & { matriculas: string[] }
  exclusao: Textos<'nrRecEvt'>
  rubrica: Textos<'ideTabRubr' | 'codRubr' | 'iniValid' | 'dscRubr' | 'natRubr' | 'tpRubr' | 'operacao'> &
    Textos<'codIncCP' | 'codIncIRRF' | 'codIncFGTS'>
}

export type DadosBaixados = {
  [T in keyof ConteudosBaixados]: { tipo: T; v: ConteudosBaixados[T] }
}[keyof ConteudosBaixados]

/** Coleção `esocial_baixa_eventos`. */
export interface EventoBaixado {
  id: string
  empresaId: string
  idEvento: string
  nrRec: string
  /** "listado" espera a vez de ser baixado; "sem_uso" veio, mas não diz nada da ficha; "indisponivel" não veio. */
  situacao: 'listado' | 'baixado' | 'sem_uso' | 'indisponivel'
  codigo?: string
  cpf?: string | null
  dhRecepcao?: string
  /** O recibo da versão que esta retifica. */
  retifica?: string
  dados?: DadosBaixados
}
