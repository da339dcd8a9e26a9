/*
 * Gathers a personnel record and the company's registration data into the plain entry from which
 * the S-2200 is assembled. The day the admission portrays is settled first, and the vínculo, its
 * classification and the contract are read from the record as registered on that day. Personal
 * data, the migration flag and the transfer come from the record as received. Absent values turn
 * into empty strings or null instead of throwing, so refusing them is left to the checks made at
 * assembly.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { limparDocumento } from '@/data/texto/documento'
import { cortarTexto } from '../montagem/campos'
import { enquadramentoDaPessoa } from './categoria'
import {
  type CadastroDoContrato,
  type ContratoDaEntrada,
  contratoDaEntrada,
  diaRetratadoNaAdmissao,
  fichaRegistradaEm,
} from './contrato'
import { type DadosPessoais, dadosPessoaisDaEntrada } from './dadosPessoais'

/** Os `tpAdmissao` de quem vem de outro empregador sem rescisão. */
export const ADMISSOES_POR_TRANSFERENCIA: readonly unknown[] = ['2', '3', '4', '7']

export interface SucessaoDaEntrada {
  tpAdmissao: string
  cnpjAnterior: string
  matricAnt: string | null
  dtTransf: string
  observacao: string | null
}

export interface EntradaDaAdmissao {
  empresaId: string
  funcionarioId: string
  vinculo: string
  freelancerPelaLotacao: boolean
  admissaoNoGoverno: boolean
  cnpjEmpregador: string
  trabalhador: DadosPessoais
  contrato: ContratoDaEntrada
  sucessao: SucessaoDaEntrada | null
  aberturaDoEmpregador?: string
}

/**
 * Null means no transfer, and later makes the S-2200 write `tpAdmissao` '1' and leave out
 * `sucessaoVinc`. A transfer whose type is blank counts as '2'; the other fields are only
 * normalised here, and `conferirSucessao` judges whether the CNPJ, the matrícula and the day are
 * acceptable.
 */
function sucessaoDaEntrada({ esocial }: Funcionario): SucessaoDaEntrada | null {
  if (!esocial?.transferencia) return null
  const { tpAdmissao, cnpjAnterior, matriculaAnterior, dtTransf, observacao } = esocial.transferencia
  return {
    tpAdmissao: cortarTexto(tpAdmissao) || '2',
    cnpjAnterior: limparDocumento(cnpjAnterior),
    matricAnt: cortarTexto(matriculaAnterior) || null,
    dtTransf: cortarTexto(dtTransf),
    observacao: cortarTexto(observacao) || null,
  }
}

export function entradaDaAdmissao(ficha: Funcionario, cadastro: CadastroDoContrato): EntradaDaAdmissao {
  const { empresa, lotacoes = [] } = cadastro
  const dia = diaRetratadoNaAdmissao(ficha, empresa)
  // `contratoDaEntrada` receives both this copy and the same `dia`, so changing one without the
  // other would mix two moments of the record in one event.
  const deEntao = fichaRegistradaEm(ficha, dia)
  const { enq, pelaLotacao } = enquadramentoDaPessoa(deEntao, lotacoes)
  const abertura = empresa?.esocial?.dataAbertura
  return {
    empresaId: empresa?.id ?? '',
    funcionarioId: ficha.id,
    vinculo: deEntao.vinculo ?? '',
    // Sem vínculo escrito, é a jornada da ficha que diz diarista, e ela não viaja na entrada.
    freelancerPelaLotacao: pelaLotacao || (!deEntao.vinculo?.trim() && enq.vai === 'contribuinte_individual'),
    admissaoNoGoverno: !!ficha.esocial?.admissaoNoGoverno,
    cnpjEmpregador: limparDocumento(empresa?.cnpj),
    trabalhador: dadosPessoaisDaEntrada(ficha),
    contrato: contratoDaEntrada(deEntao, cadastro, dia),
    sucessao: sucessaoDaEntrada(ficha),
    ...(abertura && { aberturaDoEmpregador: abertura }),
  }
}
