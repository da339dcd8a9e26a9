import { convencao, ligadas, versoes } from '@/convencoes/regua/paraTestes'
import { fichaPronta } from '@/esocial/admissao/paraTestes'
import { empresaPronta } from '@/esocial/empregador/paraTestes'
import { type Casa, EMPRESA } from '../salarios/escritorio'
import { ondeFica, POSTOS, type Posto } from '../salarios/mundo'

/* A empresa das vidas, com o que o governo pede: postos em duas cidades, cada uma com o seu sindicato. */

export const CNPJ = empresaPronta().cnpj!
export const FILIAL = { id: 'filial', nome: 'Guarda Certa Betim', cnpj: '11.222.333/0002-62' }

// Cidades sem feriados além dos nacionais, que são os que as vidas conhecem.
const CIDADES = {
  Contagem: {
    sindicato: '11444777000161',
    postos: [
      'recepcao',
      'portaria-dia',
      'limpeza',
      'deposito-noite',
      'escola',
      'hospital',
      'hospital-noite',
      'usina',
      'patio',
    ],
  },
  Betim: { sindicato: '99888777000100', postos: ['portaria-noite', 'banco', 'mercado', 'fabrica', 'represa'] },
}

const cidadeDe = (postoId: string) => Object.entries(CIDADES).find(([, { postos }]) => postos.includes(postoId))!

export const sindicatoDe = (postoId: string): string => cidadeDe(postoId)[1].sindicato

export const trabalhaDeNoite = ({ horaEntrada, horaSaida }: Posto): boolean => horaSaida <= horaEntrada

export const CARGO = 'Porteiro'
export const CARGO_DE_QUEM_SOBE = 'Chefe de portaria'

/** Acaba, e a nova não se assina: quem a seguia continua a ser do mesmo sindicato. */
const ATE_JANEIRO = versoes({}, { vigenteDe: '2020-01-01', vigenteAte: '2026-01-20' })

export async function montarEmpresa({ gravar }: Casa) {
  await gravar(`empresas/${EMPRESA}`, empresaPronta())
  const { id: daFilial, ...filial } = empresaPronta({ filialDe: EMPRESA }, FILIAL)
  await gravar(`empresas/${daFilial}`, filial)
  for (const id of [EMPRESA, FILIAL.id]) await gravar(`esocial_config/${id}`, { ambiente: 'producao' })
  const cargos = [CARGO, CARGO_DE_QUEM_SOBE].map(nome => ({ nome, cbo: '517410', categoriaSindical: 'Portaria' }))
  await gravar('config/dp', { cargos, ...ligadas() })
  for (const [cidade, { sindicato: cnpj }] of Object.entries(CIDADES)) {
    const base = { uf: 'MG', municipios: [cidade.toUpperCase()] }
    await gravar(`sindicatos/${cidade}`, { nome: cidade, cnpj, tipo: 'laboral', categoria: 'Portaria', base })
    const { id, ...dela } = convencao(cidade, {
      ...{ categoria: 'portaria', sindicatoLaboralId: cidade, versoes: ATE_JANEIRO },
    })
    const anexos = [EMPRESA, FILIAL.id].flatMap(empresaId => dela.anexos!.map(anexo => ({ ...anexo, empresaId })))
    await gravar(`instrumentos/${id}`, { ...dela, anexos })
  }
  for (const { id } of POSTOS) await gravar(`postos/${ondeFica(id)}`, { uf: 'MG', municipio: cidadeDe(id)[0] })
}

/** O que o governo pede de uma pessoa, e que a folha não precisa de saber. Sem a jornada na ficha, vale a da escala. */
export function dadosPessoais(cpf: string, posto: Posto, comJornada: boolean) {
  const { tipoJornada, horaEntrada, horaSaida } = posto
  const doze36 = tipoJornada === '12x36'
  const jornada = {
    ...{ tpJornada: doze36 ? '2' : '4', qtdHrsSem: doze36 ? 42 : 44, horNoturno: trabalhaDeNoite(posto) },
    dscJorn: `${tipoJornada}, das ${horaEntrada} às ${horaSaida}`,
  }
  // As horas da semana de quem não faz plantões só a ficha as diz.
  const { dataNasc, cep, logradouro, uf, estadoCivil, esocial } = fichaPronta(
    {},
    { jornada: comJornada || !doze36 ? jornada : undefined },
  )
  return { cargo: CARGO, cpf, dataNasc, cep, logradouro, uf, estadoCivil, esocial }
}
