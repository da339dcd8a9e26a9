/*
 * Generates the sample unions, collective instruments and config for the demonstration. Dates are
 * counted from the given day, so the sample keeps its mix of running and soon-ending versions
 * whenever it is generated. The unions are built once as constants, and the instruments point to
 * them by id. The postos come from the acervo, because one agreement is limited to some of them.
 */
import { NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { type Dia, somarDias, somarMeses } from '@/data/calendario/dias'
import { cnpjDeExemplo } from '@/data/demonstracao/numeros'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { soDigitos } from '@/data/texto/basico'
import type { Posto } from '@/escalas/tipos'
import type { Clausulas, Instrumento, Sindicato, VersaoDoInstrumento } from './instrumentos'
import type { ChavesDaRegua } from './regua/chaves'

const { vigilancia: VIGILANTES, asseio: ASSEIO, bombeiroCivil: BOMBEIROS } = NOMES_DAS_CATEGORIAS
const CAXIAS = 'Duque de Caxias'

function sindicato(
  nome: string,
  categoria: string,
  municipios: string[] = [],
  tipo: Sindicato['tipo'] = 'laboral',
): Sindicato {
  // The draw is seeded with the name, and the id is built on the resulting number, so renaming a
  // union here also changes its id.
  const cnpj = soDigitos(cnpjDeExemplo(criarSorteio(nome)))
  return {
    id: `sind_${cnpj}`,
    nome: `Sindicato de exemplo — ${nome}`,
    cnpj,
    tipo,
    categoria,
    base: { uf: 'RJ', municipios },
  }
}

/**
 * Coverage overlaps on purpose of the data: Duque de Caxias is in the base of both caxias and
 * baixada, while asseio, with no municipalities, covers the whole state.
 */
const SINDICATOS = {
  vigilantes: sindicato('Vigilantes do Estado', VIGILANTES),
  patronal: sindicato('Empresas de segurança', VIGILANTES, [], 'patronal'),
  asseio: sindicato('Asseio do Estado', ASSEIO),
  niteroi: sindicato('Asseio de Niterói', ASSEIO, ['Niterói', 'São Gonçalo']),
  caxias: sindicato('Limpeza de Caxias', ASSEIO, [CAXIAS]),
  baixada: sindicato('Conservação da Baixada', ASSEIO, [CAXIAS, 'Nova Iguaçu']),
  bombeiros: sindicato('Bombeiros civis', BOMBEIROS),
}

/**
 * Goes to the first day of the month before counting back: from 2024-03-15, 10 months gives
 * 2023-05-01.
 */
const mesesAtras = (hoje: Dia, meses: number): Dia => somarMeses(`${hoje.slice(0, 7)}-01`, -meses)

function instrumentos(hoje: Dia, postos: readonly Posto[]): Instrumento[] {
  const inicio = mesesAtras(hoje, 10)
  // Makes a single active version of 24 months, ending the day before the second anniversary:
  // 2023-05-01 runs to 2025-04-30. What comes in resto is spread last, so it replaces these dates.
  const versao = (clausulas: Clausulas, resto?: Partial<VersaoDoInstrumento>): VersaoDoInstrumento[] => [
    {
      id: 'v1',
      vigenteDe: inicio,
      vigenteAte: somarDias(somarMeses(inicio, 24), -1),
      situacao: 'ativa',
      clausulas,
      ...resto,
    },
  ]
  // The base month is read from the start date, so 2023-05-01 gives 5.
  const de = ({ id, categoria }: Sindicato) => ({
    sindicatoLaboralId: id,
    categoria,
    dataBaseMes: Number(inicio.slice(5, 7)),
  })
  // A justification is what makes the instrument the preponderant one for the company; left out,
  // it is null and preponderante is false.
  const convencao = (
    id: string,
    nome: string,
    laboral: Sindicato,
    empresaId: string,
    justificativa: string | null = null,
  ) => ({
    id,
    tipo: 'CCT' as const,
    nome: `Convenção de exemplo — ${nome}`,
    ...de(laboral),
    anexos: [{ empresaId, instrumentoId: id, preponderante: justificativa !== null, justificativa, em: inicio }],
  })
  // Both agreements belong to the vigilantes' union and are signed by the same company, so they
  // sit on top of its convention.
  const acordo = (id: string, nome: string) => ({
    id,
    tipo: 'ACT' as const,
    nome: `Acordo de exemplo — ${nome}`,
    ...de(SINDICATOS.vigilantes),
    empresaIds: [VIGILANCIA],
  })
  // An empty list does not restrict an Abrangencia, so with no posto named "Armazém" the second
  // agreement would be limited by function alone.
  const armazens = postos.filter(({ nome }) => nome.includes('Armazém')).map(({ id }) => id)
  // The night percentage rises from 25 in the convention to 30 and 35 in the agreements, which
  // makes it visible which one was applied. The bombeiros convention replaces its anexos with an
  // empty list, so no company follows it, and ends 20 days ahead, inside the 45-day warning. The
  // Niterói one starts on the first day of the previous month.
  return [
    {
      ...convencao('convencao-vigilancia', 'Vigilância', SINDICATOS.vigilantes, VIGILANCIA),
      sindicatoPatronalId: SINDICATOS.patronal.id,
      registroMediador: 'RJ000000/0000',
      versoes: versao({
        beneficioPoliticaId: 'beneficio-vigilancia',
        bibliotecaConvencaoId: 'exemplo-vigilancia',
        adicionais: { noturnoPercentual: 25, horaExtraComumPct: 55 },
        estabilidades: [
          { id: 'doenca', tipo: 'pos-afastamento', clausula: 'cl. 31ª', dias: 60, afastamentoMinimoDias: 15 },
          { id: 'aposentadoria', tipo: 'pre-aposentadoria', clausula: 'cl. 32ª', meses: 12, anosDeEmpresaMinimo: 5 },
        ],
      }),
    },
    {
      ...acordo('acordo-1-vigilantes', 'Tíquete e noturno dos vigilantes'),
      versoes: versao({ beneficioPoliticaId: 'beneficio-acordo-vigilantes', adicionais: { noturnoPercentual: 30 } }),
    },
    {
      ...acordo('acordo-2-armazens', 'Armazéns do porto'),
      versoes: versao(
        { adicionais: { noturnoPercentual: 35, horaExtraComumPct: 70 } },
        { abrangencia: { funcoes: ['Vigilante'], postoIds: armazens } },
      ),
    },
    {
      ...convencao(
        'convencao-asseio',
        'Asseio e conservação',
        SINDICATOS.asseio,
        SERVICOS,
        'A maior parte do faturamento é limpeza',
      ),
      versoes: versao({
        beneficioPoliticaId: 'beneficio-asseio',
        bibliotecaConvencaoId: 'exemplo-asseio',
        estabilidades: [{ id: 'ferias', tipo: 'pos-ferias', clausula: 'cl. 27ª', dias: 30 }],
      }),
    },
    {
      ...convencao('convencao-niteroi', 'Limpeza de Niterói', SINDICATOS.niteroi, SERVICOS),
      versoes: versao(
        { reajuste: { percentual: 5 } },
        { vigenteDe: mesesAtras(hoje, 1), vigenteAte: somarMeses(hoje, 11) },
      ),
    },
    { ...convencao('convencao-caxias', 'Limpeza de Caxias', SINDICATOS.caxias, SERVICOS), versoes: versao({}) },
    { ...convencao('convencao-baixada', 'Conservação da Baixada', SINDICATOS.baixada, SERVICOS), versoes: versao({}) },
    {
      ...convencao('convencao-bombeiros', 'Bombeiros civis', SINDICATOS.bombeiros, VIGILANCIA),
      anexos: [],
      versoes: versao({ adicionais: { divisor12x36: 180 } }, { vigenteAte: somarDias(hoje, 20) }),
    },
  ]
}

/**
 * The month is cut to year and month: for 2024-03-15 sombraDesde is 2024-01. The same values serve
 * the top level and soma.
 */
function chaves(hoje: Dia): ChavesDaRegua {
  const comparada = { sombraDesde: mesesAtras(hoje, 2).slice(0, 7), sombraPor: 'Departamento pessoal' }
  return { ...comparada, soma: comparada }
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  // The config document has the fixed id 'dp' and carries only the enquadramentoSindical keys from
  // here.
  gerar: (hoje, acervo) => [
    ...Object.values(SINDICATOS).map(s => documento('sindicatos', s)),
    ...instrumentos(hoje, acervo<Posto>('postos')).map(i => documento('instrumentos', i)),
    documento('config', { id: 'dp', enquadramentoSindical: chaves(hoje) }),
  ],
}
