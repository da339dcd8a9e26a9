import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { comInicialMaiuscula, primeiroNome } from '@/data/texto/basico'
import { formatarCnpj, formatarCpf } from '@/data/texto/documento'
import { CLIENTE_POR_SABER, type LotacaoPrincipal, POSTO_SEM_NOME } from '@/escalas/jornada/lotacao'
import { camposDoTexto } from '../campos/camposDoTexto'

/** O que um texto pode citar entre chaves e o sistema preenche sozinho, na ordem em que se oferece. */
export const CAMPOS_DA_FICHA = {
  nome: 'nome completo',
  primeiro_nome: 'primeiro nome',
  cpf: 'CPF',
  rg: 'RG',
  matricula: 'matrícula',
  cargo: 'cargo',
  admissao: 'data de admissão',
  posto: 'posto de trabalho',
  cliente: 'cliente do posto',
  empresa: 'empresa empregadora (razão social)',
  cnpj: 'CNPJ da empresa',
  endereco_empresa: 'endereço da empresa',
  data: 'data de hoje (dd/mm/aaaa)',
  data_extenso: 'data de hoje por extenso',
  cidade: 'cidade da empresa',
} as const

export type ValoresDaPessoa = Record<keyof typeof CAMPOS_DA_FICHA, string>

export const FECHO_DO_TEXTO = '\n\n{{cidade}}, {{data_extenso}}.'

/** Os que ninguém sabe preencher senão quem envia. */
export const camposLivres = (texto: string): string[] =>
  camposDoTexto(texto).filter(campo => !Object.hasOwn(CAMPOS_DA_FICHA, campo))

const CAMPOS_DA_EMPRESA: readonly string[] = ['empresa', 'cnpj', 'endereco_empresa', 'cidade']

export const citaAEmpresa = (texto: string): boolean =>
  camposDoTexto(texto).some(campo => CAMPOS_DA_EMPRESA.includes(campo))

/** "valor_do_uniforme" pergunta-se como "Valor do uniforme". */
export const nomeDoCampoLivre = (campo: string): string => comInicialMaiuscula(campo.replaceAll('_', ' '))

export const entreChaves = (campo: string): string => `{{${campo}}}`

const MESES = 'janeiro fevereiro março abril maio junho julho agosto setembro outubro novembro dezembro'.split(' ')

/** "05/03/2026" dá "5 de março de 2026"; "" no que não é uma data assim. */
export function dataPorExtenso(data: string): string {
  const [, dia, mes, ano] = /^(\d{2})\/(\d{2})\/(\d{4})$/.exec(data) ?? []
  const nome = MESES[Number(mes) - 1]
  return nome ? `${Number(dia)} de ${nome} de ${ano}` : ''
}

/** Numa linha só, a cidade vem antes da sigla do estado: "Centro, Rio de Janeiro - RJ". */
function cidadeNoEndereco(endereco: string): string {
  const partes = endereco.split(/,|\/|\s[–-]\s/).map(parte => parte.trim())
  return partes[partes.findIndex(parte => /^[A-Z]{2}$/.test(parte)) - 1] ?? ''
}

export const cidadeDaEmpresa = ({ enderecoPartes, receita, endereco }: Empresa): string =>
  enderecoPartes?.municipio || receita?.endereco.municipio || cidadeNoEndereco(endereco ?? '')

interface DeQuem {
  nome: string
  cpf?: string | null
  ficha?: Funcionario | null
  empresa?: Empresa | null
  lotacao?: LotacaoPrincipal | null
}

/** O que não se sabe fica vazio, e o papel o mostra entre colchetes. */
export function valoresDaPessoa({ nome, cpf, ficha, empresa, lotacao }: DeQuem, dia = hoje()): ValoresDaPessoa {
  const inteiro = ficha?.nome?.trim() || nome.trim()
  const posto = lotacao?.postoId ? lotacao : null
  const conhecido = (texto = '', desconhecido: string) => (texto === desconhecido ? '' : texto)
  const data = diaBr(dia)
  return {
    nome: inteiro,
    primeiro_nome: primeiroNome(inteiro),
    cpf: formatarCpf(ficha?.cpf || cpf),
    rg: ficha?.rg?.trim() ?? '',
    matricula: ficha?.matricula?.trim() ?? '',
    cargo: ficha?.cargo?.trim() ?? '',
    admissao: diaBr(ficha?.admissao),
    posto: conhecido(posto?.postoNome, POSTO_SEM_NOME),
    cliente: conhecido(posto?.clienteNome, CLIENTE_POR_SABER),
    empresa: empresa?.nome?.trim() ?? '',
    cnpj: formatarCnpj(empresa?.cnpj),
    endereco_empresa: empresa?.endereco?.trim() ?? '',
    data,
    data_extenso: dataPorExtenso(data),
    cidade: empresa ? cidadeDaEmpresa(empresa) : '',
  }
}
