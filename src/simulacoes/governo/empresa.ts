import { convencao, ligadas, versoes } from '@/convencoes/regua/paraTestes'
import { fichaPronta } from '@/esocial/admissao/paraTestes'
import { empresaPronta } from '@/esocial/empregador/paraTestes'
import { type Casa, EMPRESA } from '../salarios/escritorio'
import { POSTOS, type Posto } from '../salarios/mundo'

/* A empresa das vidas, com o que o governo pede: postos em duas cidades, cada uma com o seu sindicato. */

export const CNPJ = empresaPronta().cnpj!

// Cidades sem feriados além dos nacionais, que são os que as vidas conhecem.
const CIDADES = {
  Contagem: { sindicato: '11444777000161', postos: ['recepcao', 'portaria-dia', 'limpeza', 'deposito-noite'] },
  Betim: { sindicato: '99888777000100', postos: ['portaria-noite', 'banco'] },
}

const cidadeDe = (postoId: string) => Object.entries(CIDADES).find(([, { postos }]) => postos.includes(postoId))!

export const sindicatoDe = (postoId: string): string => cidadeDe(postoId)[1].sindicato

export const trabalhaDeNoite = ({ horaEntrada, horaSaida }: Posto): boolean => horaSaida < horaEntrada

export const CARGO = 'Porteiro'

export async function montarEmpresa({ gravar }: Casa) {
  await gravar(`empresas/${EMPRESA}`, empresaPronta())
  await gravar(`esocial_config/${EMPRESA}`, { ambiente: 'producao' })
  const cargos = [{ nome: CARGO, cbo: '517410', categoriaSindical: 'Portaria' }]
  await gravar('config/dp', { cargos, ...ligadas() })
  for (const [cidade, { sindicato: cnpj }] of Object.entries(CIDADES)) {
    const base = { uf: 'MG', municipios: [cidade.toUpperCase()] }
    await gravar(`sindicatos/${cidade}`, { nome: cidade, cnpj, tipo: 'laboral', categoria: 'Portaria', base })
    const { id, ...dela } = convencao(cidade, {
      ...{ categoria: 'portaria', sindicatoLaboralId: cidade },
      versoes: versoes({}, { vigenteDe: '2020-01-01' }),
    })
    await gravar(`instrumentos/${id}`, dela)
  }
  for (const { id } of POSTOS) await gravar(`postos/${id}`, { uf: 'MG', municipio: cidadeDe(id)[0] })
}

/** O que o governo pede de uma pessoa, e que a folha não precisa de saber. */
export function dadosPessoais(cpf: string, posto: Posto) {
  const { tipoJornada, horaEntrada, horaSaida } = posto
  const doze36 = tipoJornada === '12x36'
  const { dataNasc, cep, logradouro, uf, estadoCivil, esocial } = fichaPronta(
    {},
    {
      jornada: {
        ...{ tpJornada: doze36 ? '2' : '4', qtdHrsSem: doze36 ? 42 : 44, horNoturno: trabalhaDeNoite(posto) },
        dscJorn: `${tipoJornada}, das ${horaEntrada} às ${horaSaida}`,
      },
    },
  )
  return { cpf, dataNasc, cep, logradouro, uf, estadoCivil, esocial }
}
