/*
 * Builds the list of benefit policies for the demonstration, with every date computed from the
 * `hoje` it receives, so the same day gives the same list. Three base policies come from one
 * helper, and the others are copies of them with another ticket value, place or category. The
 * cleaning policy goes through the real edit function, which yields its old and new versions, and
 * the Niterói draft goes through the real PDF draft builder. Both therefore follow the rules of
 * the production code, and a refusal there becomes an exception here.
 */
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { type Dia, somarMeses } from '@/data/calendario/dias'
import type { PoliticaBeneficio, RegraBeneficio } from '../../tipos'
import type { Resultado } from '../lista'
import { salvarEdicaoDaPolitica } from '../politicaBeneficioEdicao'
import { rascunhoDoPdf } from '../rascunhos'

/**
 * Goes back to day 1 before moving the months, so the result is the first of a month whatever day
 * `hoje` is. Any day in March with -10 gives 1 May of the previous year.
 */
const diaPrimeiro = (hoje: Dia, meses: number): Dia => somarMeses(`${hoje.slice(0, 7)}-01`, meses)

const desconto = (percentual: number): RegraBeneficio['desconto'] => ({
  modo: 'ate',
  percentual,
  aplicadoPct: percentual,
  arredondamento: 'comercial',
  clausula: 'cláusula 14, § 2º',
})

const doEstado = (hoje: Dia): PoliticaBeneficio[] => {
  // Shared by the three policies: in force from ten months back to fourteen months ahead, so
  // `hoje` falls inside the period.
  const comum = {
    uf: 'RJ',
    vigenteDe: diaPrimeiro(hoje, -10),
    vigenteAte: diaPrimeiro(hoje, 14),
    situacao: 'ativa',
    arredondamentoConfirmado: true,
  } as const
  // The order matters: `politicasDeExemplo` takes these three apart by position under a cast, so
  // moving or adding an item here would not be caught by the compiler.
  return [
    {
      ...comum,
      id: 'beneficio-vigilancia',
      municipios: [],
      nome: 'Convenção de exemplo — Vigilância',
      categoria: 'vigilancia',
      convencaoId: 'convencao-vigilancia',
      registro: 'RJ000000/0000',
      alimentacao: [
        {
          id: 'refeicao',
          tipo: 'VR',
          nome: 'Tíquete-refeição',
          valorCentavos: 3650,
          unidade: 'plantao',
          clausula: 'cláusula 14',
          desconto: desconto(20),
        },
      ],
      vt: { descontoPct: 6, clausula: 'cláusula 15' },
    },
    // Sem empresa: só vale pela régua, para quem segue o acordo.
    {
      ...comum,
      id: 'beneficio-acordo-vigilantes',
      municipios: [],
      nome: 'Acordo de exemplo — Tíquete dos vigilantes',
      categoria: 'vigilancia',
      instrumento: 'ACT',
      empresaIds: [],
      alimentacao: [
        {
          id: 'refeicao',
          tipo: 'VR',
          nome: 'Tíquete-refeição',
          valorCentavos: 4200,
          unidade: 'plantao',
          clausula: 'cláusula 3',
          desconto: desconto(20),
        },
      ],
    },
    {
      ...comum,
      id: 'beneficio-asseio',
      municipios: [],
      nome: 'Convenção de exemplo — Asseio e conservação',
      categoria: 'asseio',
      convencaoId: 'convencao-asseio',
      alimentacao: [
        {
          id: 'refeicao',
          tipo: 'VR',
          nome: 'Tíquete-refeição',
          valorCentavos: 2400,
          unidade: 'dia',
          clausula: 'cláusula 11',
          jornadaMinimaMin: 360,
          desconto: desconto(10),
        },
        {
          id: 'alimentacao',
          tipo: 'VA',
          nome: 'Vale-alimentação',
          valorCentavos: 18_000,
          unidade: 'mes',
          clausula: 'cláusula 12',
          desconto: desconto(5),
        },
      ],
    },
  ]
}

/**
 * Changes the value of the VR rules and leaves the others, such as the VA, as they are. It returns
 * a new policy, so the base can be reused with several values.
 */
const comOTiquete = (politica: PoliticaBeneficio, valorCentavos: number): PoliticaBeneficio => ({
  ...politica,
  alimentacao: politica.alimentacao.map(regra => (regra.tipo === 'VR' ? { ...regra, valorCentavos } : regra)),
})

/**
 * Turns a refusal into an exception with its reasons, so an example that breaks an edit rule does
 * not vanish silently from the list.
 */
function listaDe(resultado: Resultado): PoliticaBeneficio[] {
  if (!resultado.ok) throw new Error(resultado.motivos.join(' '))
  return resultado.politicas
}

const pelo = (dia: Dia) => ({ por: '', porNome: 'Departamento pessoal', em: `${dia}T13:00:00.000Z` })

/**
 * No registration is given, so the id comes from the start date. The 6 hours become 360 minutes,
 * the discount of 10 is stored as fixed because no mode is given, and the two unread items end up
 * as a note on the draft.
 */
const rascunhoDeNiteroi = (hoje: Dia): PoliticaBeneficio =>
  rascunhoDoPdf({
    politicas: [],
    arquivo: 'convencao-de-exemplo-niteroi.pdf',
    quem: pelo(diaPrimeiro(hoje, -1)),
    lido: {
      categoria: 'asseio',
      uf: 'RJ',
      abrangencia: ['Niterói', 'São Gonçalo'],
      vigenteDe: diaPrimeiro(hoje, -1),
      vigenteAte: somarMeses(hoje, 11),
      sindicatoLaboral: 'Sindicato de exemplo — Asseio de Niterói',
      alimentacao: { centavosPorDia: 2650, descontoPct: 10, jornadaMinimaHoras: 6, clausula: 'cláusula décima' },
      naoLido: ['o registro no Mediador', 'o desconto do vale-transporte'],
    },
  })

export function politicasDeExemplo(hoje: Dia): PoliticaBeneficio[] {
  const [vigilancia, pelaRegua, asseio] = doEstado(hoje) as [PoliticaBeneficio, PoliticaBeneficio, PoliticaBeneficio]
  // One month after the policy starts. It has to fall within the policy's period, or the edit
  // would be refused.
  const reajuste = diaPrimeiro(hoje, -9)
  // The list starts with the ticket at 2280 cents and the edit brings 2400. The result holds both
  // versions: the old one marked as replaced from `reajuste`, and the new one starting that day.
  // Without `contexto`, the retroactive preview is skipped.
  const versoesDoAsseio = salvarEdicaoDaPolitica({
    politicas: [comOTiquete(asseio, 2280)],
    id: asseio.id,
    editada: asseio,
    aPartirDe: reajuste,
    quem: pelo(reajuste),
  })
  const deCaxias = (id: string, nome: string, valorCentavos: number): PoliticaBeneficio => ({
    ...comOTiquete(asseio, valorCentavos),
    id: `beneficio-${id}`,
    convencaoId: `convencao-${id}`,
    municipios: ['Duque de Caxias'],
    nome: `Convenção de exemplo — ${nome}`,
    sindicatoLaboral: `Sindicato de exemplo — ${nome}`,
  })
  // Copied from the agreement that has no company, but linked to one, so the two show the two
  // situations of an ACT.
  const dosBombeiros: PoliticaBeneficio = {
    ...comOTiquete(pelaRegua, 3000),
    id: 'beneficio-acordo-bombeiros',
    nome: 'Acordo de exemplo — Tíquete dos bombeiros civis',
    categoria: 'bombeiroCivil',
    empresaIds: [VIGILANCIA],
  }
  return [
    vigilancia,
    pelaRegua,
    ...listaDe(versoesDoAsseio),
    deCaxias('caxias', 'Limpeza de Caxias', 2450),
    deCaxias('baixada', 'Conservação da Baixada', 2300),
    dosBombeiros,
    rascunhoDeNiteroi(hoje),
  ]
}
