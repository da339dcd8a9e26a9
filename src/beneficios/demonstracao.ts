/*
 * Builds the benefits part of the demonstration data on top of the people, posts, assignments and
 * holidays already in the acervo. gerar first adds benefits to the posts, then to the people,
 * whose transport voucher needs their post, and last works out the paid holidays from the people's
 * enriched records. It returns one config document plus documents holding an id and just the
 * fields added here. Dates are counted from hoje, and the draws for a person are seeded with that
 * person's id.
 */
import { calcularPeriodoDeFerias } from '@/afastamentos/ferias/calcularPeriodoDeFerias'
import type { Ferias } from '@/afastamentos/tipos'
import { CARGOS, COM_PERICULOSIDADE, SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { type Dia, type Mes, somarDias, somarMeses } from '@/data/calendario/dias'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { valoresCongeladosDasFerias } from '@/folha/ferias/recibo'
import { politicasDeExemplo } from './convencoes/demonstracao/politicas'
import { novaVersaoDoPerfil } from './perfis/perfis'
import type { OutroBeneficio, PerfilBeneficio } from './tipos'
import { transporteDeExemplo, valeDeExemplo } from './transporte/demonstracao/exemplos'

const mesDe = (dia: Dia): Mes => dia.slice(0, 7)

/**
 * The order matters: the vigilante profile takes the first two items with slice, which leaves out
 * the cesta. Amounts are in cents, so 890 is 8,90.
 */
function outros(desde: Mes): OutroBeneficio[] {
  // Spread first in the items below, so an item's own origem replaces the null. The odonto sets
  // none and keeps null.
  const comum = { desde, ate: null, proporcional: false, origem: null, fornecedor: null }
  return [
    {
      ...comum,
      id: 'seguro',
      tipo: 'seguro',
      nome: 'Seguro de vida',
      valorCentavos: 890,
      desconto: null,
      porAdesao: false,
      origem: { tipo: 'convencao' },
    },
    {
      ...comum,
      id: 'odonto',
      tipo: 'odonto',
      nome: 'Plano odontológico',
      valorCentavos: 1990,
      desconto: { modo: 'pct', pct: 100 },
      porAdesao: true,
    },
    {
      ...comum,
      id: 'cesta',
      tipo: 'cesta',
      nome: 'Cesta de assiduidade',
      valorCentavos: 15_000,
      desconto: { modo: 'fixo', centavos: 500 },
      porAdesao: false,
      origem: { tipo: 'convencao' },
    },
  ]
}

function perfis(hoje: Dia): PerfilBeneficio[] {
  // With hoje at 2026-07-10, eighteen months back gives 2025-01.
  const desde = mesDe(somarMeses(hoje, -18))
  // Held apart from the list because it is only the starting point: what goes into the list is the
  // new version made from it.
  const administrativo: PerfilBeneficio = {
    id: 'administrativo',
    nome: 'Administrativo (5x2)',
    cargos: ['Assistente Administrativo', 'Recepcionista', 'Supervisor', 'Coordenador'],
    vtValorDiaCentavos: 960,
    vrValorDiaCentavos: 3000,
    vaValorCentavos: 23_000,
    diasMes: 22,
    vrCoparticipacaoPct: 20,
    outros: outros(desde),
  }
  // Eight months back, so the demonstration has a profile with a past change of values. The raised
  // amounts, VR from 3000 to 3200 and VA from 23000 to 25000 cents, come after the spread in the
  // list; placed before it, the version's own values could overwrite them.
  const reajuste = somarMeses(hoje, -8)
  return [
    {
      id: 'vigilante',
      nome: 'Vigilante (12x36)',
      cargos: ['Vigilante', 'Vigia', 'Porteiro', 'Controlador de Acesso', 'Bombeiro Civil'],
      vtValorDiaCentavos: 960,
      vrValorDiaCentavos: 3000,
      diasMes: 15,
      vrCoparticipacaoPct: 20,
      outros: outros(desde).slice(0, 2),
    },
    {
      id: 'asg',
      nome: 'ASG / Limpeza (6x1)',
      cargos: ['Auxiliar de Serviços Gerais (ASG)'],
      vtValorDiaCentavos: 960,
      vrValorDiaCentavos: 2500,
      diasMes: 26,
      vrCoparticipacaoPct: 20,
      outros: outros(desde),
    },
    {
      ...novaVersaoDoPerfil(administrativo, mesDe(reajuste), { em: `${reajuste}T13:00:00.000Z` })!,
      vrValorDiaCentavos: 3200,
      vaValorCentavos: 25_000,
    },
    {
      id: 'industria',
      nome: 'Limpeza na indústria',
      vtValorDiaCentavos: 960,
      vrValorDiaCentavos: 2800,
      diasMes: 26,
      vrCoparticipacaoPct: 20,
      regras: { refeitorioDispensa: true },
    },
    {
      id: 'temporada',
      nome: 'Reforço de verão',
      arquivado: true,
      vtValorDiaCentavos: 940,
      vrValorDiaCentavos: 2200,
      diasMes: 22,
      vrCoparticipacaoPct: 20,
    },
  ]
}

/**
 * Posts are matched by their exact name. Any other name gives undefined, which adds nothing when
 * spread and makes gerar emit no document for that post, so renaming a demonstration post silently
 * drops its benefits.
 */
function beneficiosDoPosto({ nome }: Posto, hoje: Dia): Partial<Posto> | undefined {
  // Shared by both kinds of contract entry. The start is the first day of the month three months
  // back: hoje at 2026-07-10 gives 2026-04-01.
  const peloContrato = {
    id: 'contrato',
    motivo: 'contrato',
    referencia: 'cláusula 9ª',
    vigenteDe: `${mesDe(somarMeses(hoje, -3))}-01`,
  } as const
  const porNome: Record<string, Partial<Posto>> = {
    'Vestiários e Refeitório': {
      refeitorioDoTomador: true,
      perfisDeBeneficio: [{ ...peloContrato, perfilId: 'industria' }],
    },
    'Portão Norte': {
      valeAcimaDaConvencao: [{ ...peloContrato, categoria: 'vigilancia', tipo: 'VR', valorCentavos: 4500 }],
    },
  }
  return porNome[nome]
}

/**
 * Repeats the cargos of the administrativo profile. Change both together, since a match here
 * points the person to that profile by id.
 */
const PERFIL_DO_ESCRITORIO = new Set(['Assistente Administrativo', 'Recepcionista', 'Supervisor', 'Coordenador'])

/**
 * Returns only the fields to add. A condition that fails spreads nothing, so the person's existing
 * field stays as it was instead of being cleared. usaVA is different: it is written for each
 * Vigilante, as true or as false.
 */
function beneficiosDaPessoa(pessoa: Funcionario, posto: Posto | undefined, hoje: Dia): Partial<Funcionario> {
  const sorteio = criarSorteio(`beneficios ${pessoa.id}`)
  const doEscritorio = PERFIL_DO_ESCRITORIO.has(pessoa.cargo ?? '')
  const em = `${somarDias(hoje, -90)}T13:00:00.000Z`
  return {
    ...(doEscritorio && { perfilBeneficioId: 'administrativo' }),
    ...(COM_PERICULOSIDADE.has(pessoa.cargo ?? '') && { adicionalPericulosidade: true }),
    // A convenção da vigilância não prevê alimentação; um ou outro ainda está marcado por engano.
    ...(pessoa.cargo === 'Vigilante' && { usaVA: sorteio.chance(0.03) }),
    ...(pessoa.usaVT && sorteio.chance(0.96) && { valeTransporte: valeDeExemplo(pessoa, posto, hoje) }),
    ...(doEscritorio &&
      sorteio.chance(0.2) && {
        trabalhoRemoto: {
          regime: 'hibrido',
          diasDaSemana: [1, 5],
          de: somarDias(hoje, -200),
          ate: '',
          referencia: 'Aditivo de trabalho remoto',
          presencialEm: [],
          por: null,
          em,
        },
      }),
    ...(sorteio.chance(0.25) && {
      outrosBeneficios: [
        {
          beneficioId: 'odonto',
          tipo: 'odonto',
          de: mesDe(somarDias(hoje, -90)),
          ate: null,
          // Alguém aderiu sem assinar a autorização do desconto: é o que a aba avisa.
          autorizadoEm: sorteio.chance(0.99) ? somarDias(hoje, -90) : null,
          por: null,
          em,
        },
      ],
    }),
    ...(pessoa.esocial?.sexo === 'F' &&
      sorteio.chance(0.05) && {
        estabilidades: [{ tipo: 'gestante', em: somarDias(hoje, -sorteio.inteiro(10, 120)) }],
      }),
  }
}

/**
 * Holidays starting on 2026-03-10 are paid on 2026-03-07. gerar uses this same day to decide
 * whether they are already paid, so that test and pagoEm cannot disagree.
 */
const diaDePagarAsFerias = ({ inicio }: Ferias): Dia => somarDias(inicio, -3)

/** As férias pagam-se antes de começarem, com os valores do dia. */
function feriasPagas(ferias: Ferias, ficha: Funcionario): Partial<Ferias> {
  const pagoEm = diaDePagarAsFerias(ferias)
  // Calculated for the day of payment, not for hoje, so the frozen values belong to the same date
  // as pagoEm.
  const conta = calcularPeriodoDeFerias(
    { ferias, ficha, parametros: { cargos: [...CARGOS] }, pagamento: pagoEm },
    fonteDaBase(),
  )
  return {
    status: 'Paga',
    pagoEm,
    valores: valoresCongeladosDasFerias(conta.recibo, conta.remuneracaoBaseCentavos, conta.mediaVariaveisCentavos),
  }
}

function gerar(hoje: Dia, acervo: Acervo): DocumentoDeExemplo[] {
  const pessoas = acervo<Funcionario>('funcionarios')
  // Whole posts with their benefits merged in, because valeDeExemplo receives the post from this
  // map.
  const postos = new Map(
    acervo<Posto>('postos').map(posto => [posto.id, { ...posto, ...beneficiosDoPosto(posto, hoje) }]),
  )
  // One assignment per person: if someone has several, the last one in the acervo wins.
  const lotacoes = new Map(acervo<Lotacao>('escalas').map(lotacao => [lotacao.funcionarioId, lotacao]))
  const postoDe = (id: string) => postos.get(lotacoes.get(id)?.postoId ?? '')
  // Freelancers are dropped here, so they get no document. They are absent from porId too, which
  // makes the holiday step skip theirs.
  const comBeneficios = pessoas
    .filter(({ vinculo }) => vinculo !== 'Freelancer')
    .map(pessoa => {
      const beneficios = beneficiosDaPessoa(pessoa, postoDe(pessoa.id), hoje)
      // Keeps both shapes: the merged person feeds the holiday calculation, and the additions
      // alone go into the document.
      return { pessoa: { ...pessoa, ...beneficios }, beneficios }
    })
  const fichas = comBeneficios.map(({ pessoa }) => pessoa)
  const porId = new Map(fichas.map(ficha => [ficha.id, ficha]))
  const ajustes = {
    perfis: perfis(hoje),
    ...transporteDeExemplo(hoje),
    politicasBeneficio: politicasDeExemplo(hoje),
    vtDescontoPct: 6,
    patPorEmpresa: { [SERVICOS]: true },
  }
  const ferias = acervo<Ferias>('ferias')
  return [
    documento('config', { id: 'dp', ...ajustes }),
    ...[...postos.values()].flatMap(posto => {
      // Asked for again because the map holds whole posts, while the document should carry just
      // the additions. The result depends only on the name and hoje, so it matches the first call.
      const beneficios = beneficiosDoPosto(posto, hoje)
      return beneficios ? documento('postos', { id: posto.id, ...beneficios }) : []
    }),
    ...comBeneficios.map(({ pessoa, beneficios }) => documento('funcionarios', { id: pessoa.id, ...beneficios })),
    ...ferias.flatMap(periodo => {
      const ficha = porId.get(periodo.funcionarioId)
      // ISO days compare correctly as text. With hoje at 2026-03-07, holidays starting on
      // 2026-03-10 are written as paid, and those starting on 2026-03-11 are left alone because
      // their payment day is 2026-03-08.
      return ficha && diaDePagarAsFerias(periodo) <= hoje
        ? [documento('ferias', { id: periodo.id, ...feriasPagas(periodo, ficha) })]
        : []
    }),
  ]
}

/**
 * gerar reads the people from the acervo, so cadastro has to come before it.
 */
export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro'], gerar }
