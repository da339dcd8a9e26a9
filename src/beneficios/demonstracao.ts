import { calcularPeriodoDeFerias } from '@/afastamentos/ferias/calcularPeriodoDeFerias'
import type { Ferias } from '@/afastamentos/tipos'
import { CARGOS, SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { type Dia, type Mes, somarDias, somarMeses } from '@/data/calendario/dias'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { valoresCongeladosDasFerias } from '@/folha/ferias/recibo'
import type { ParametrosDoDp } from '@/folha/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/folha/parametros/padrao'
import { type Beneficio, calcularCompraDoMes, pessoaRecebeBeneficio } from './compraDeBeneficio'
import { politicasDeExemplo } from './convencoes/demonstracao/politicas'
import type { PedidoBeneficio } from './pedidos/tipos'
import { abrirNovaVersao } from './perfis/perfis'
import type { OutroBeneficio, PerfilBeneficio } from './tipos'
import { transporteDeExemplo, valeDeExemplo } from './transporte/demonstracao/exemplos'

const mesDe = (dia: Dia): Mes => dia.slice(0, 7)

function outros(desde: Mes): OutroBeneficio[] {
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
    },
  ]
}

function perfis(hoje: Dia): PerfilBeneficio[] {
  const desde = mesDe(somarMeses(hoje, -18))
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
      ...abrirNovaVersao(administrativo, mesDe(reajuste), { em: `${reajuste}T13:00:00.000Z` })!,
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

function beneficiosDoPosto({ nome }: Posto, hoje: Dia): Partial<Posto> | undefined {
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

const PERFIL_DO_ESCRITORIO = new Set(['Assistente Administrativo', 'Recepcionista', 'Supervisor', 'Coordenador'])

function beneficiosDaPessoa(pessoa: Funcionario, posto: Posto | undefined, hoje: Dia): Partial<Funcionario> {
  const sorteio = criarSorteio(`beneficios ${pessoa.id}`)
  const doEscritorio = PERFIL_DO_ESCRITORIO.has(pessoa.cargo ?? '')
  const em = `${somarDias(hoje, -90)}T13:00:00.000Z`
  return {
    ...(doEscritorio && { perfilBeneficioId: 'administrativo' }),
    // A convenção da vigilância não prevê alimentação; um ou outro ainda está marcado por engano.
    ...(pessoa.cargo === 'Vigilante' && { adicionalPericulosidade: true, usaVA: sorteio.chance(0.03) }),
    ...(pessoa.usaVT && sorteio.chance(0.8) && { valeTransporte: valeDeExemplo(pessoa, posto, hoje) }),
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
          // Um ou outro aderiu sem assinar a autorização do desconto: é o que a aba avisa.
          autorizadoEm: sorteio.chance(0.85) ? somarDias(hoje, -90) : null,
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

/** As férias que já começaram foram pagas, com os valores do dia. */
function feriasPagas(ferias: Ferias, ficha: Funcionario): Partial<Ferias> {
  const pagoEm = somarDias(ferias.inicio, -3)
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

const OPERADORAS: Record<Beneficio, [id: string, nome: string]> = {
  VT: ['riocard', 'Riocard Mais'],
  VR: ['cartao-refeicao', 'Cartão Refeição'],
  VA: ['cartao-alimentacao', 'Cartão Alimentação'],
}
const MESES_DE_PEDIDOS = 4
const EMPRESAS = [
  [VIGILANCIA, 'Atalaia Vigilância'],
  [SERVICOS, 'Maré Clara'],
] as const

interface Quadro {
  fichas: readonly Funcionario[]
  lotacoes: ReadonlyMap<string, Lotacao>
  postos: ReadonlyMap<string, Posto>
  ferias: readonly Ferias[]
  config: ParametrosDoDp
}

/** A compra de uma pessoa no mês, pela mesma conta que a ficha dela mostra. */
function comprarPara(ficha: Funcionario, competencia: Mes, { lotacoes, postos, ferias, config }: Quadro) {
  const escala = lotacoes.get(ficha.id) ?? null
  const posto = postos.get(escala?.postoId ?? '') ?? null
  const { vr, va, perfil } = calcularCompraDoMes(
    ficha,
    config,
    {
      competencia,
      escala,
      posto,
      calendario: calendarioDoPosto(posto, config),
      ferias: ferias.filter(({ funcionarioId }) => funcionarioId === ficha.id),
      ocorrencias: [],
    },
    fonteDaBase(),
  )
  const daRota = ficha.valeTransporte?.trechos?.reduce((soma, t) => soma + t.tarifaCentavos * t.viagensDia, 0)
  return {
    dias: vr.dias,
    VT: vr.dias * (daRota || perfil?.vtValorDiaCentavos || 0),
    VR: vr.carregarCentavos,
    VA: va.carregarCentavos,
  }
}

function pedidos(hoje: Dia, quadro: Quadro): PedidoBeneficio[] {
  const meses = Array.from({ length: MESES_DE_PEDIDOS }, (_, i) => mesDe(somarMeses(`${mesDe(hoje)}-01`, 1 - i)))
  return meses.flatMap((competencia, atras) => {
    const compras = new Map(quadro.fichas.map(ficha => [ficha.id, comprarPara(ficha, competencia, quadro)]))
    return EMPRESAS.flatMap(([empresaId, empresaNome]) =>
      (['VT', 'VR', 'VA'] as const).flatMap((beneficio): PedidoBeneficio[] => {
        const compram = quadro.fichas.filter(
          ficha =>
            ficha.empresaId === empresaId &&
            pessoaRecebeBeneficio(ficha, competencia, beneficio) &&
            compras.get(ficha.id)![beneficio] > 0,
        )
        if (!compram.length) return []
        const calculados = Object.fromEntries(compram.map(({ id }) => [id, compras.get(id)![beneficio]]))
        const direito = Object.fromEntries(compram.map(({ id }) => [id, { dias: compras.get(id)!.dias }]))
        const [operadora, operadoraNome] = OPERADORAS[beneficio]
        const chave = [competencia, empresaId, beneficio, operadora].join('_')
        return [
          {
            id: `${chave}_1`,
            ...{ chave, sequencia: 1, competencia, empresaId, empresaNome, beneficio, operadora, operadoraNome },
            estado: atras === 0 ? 'conferencia' : atras === 1 ? 'creditado' : 'encerrado',
            emAprovacao: atras === 0,
            pessoasIds: compram.map(({ id }) => id),
            calculados,
            ...(beneficio !== 'VA' && { direito }),
            totais: { pessoas: compram.length, totalCentavos: Object.values(calculados).reduce((a, b) => a + b, 0) },
          },
        ]
      }),
    )
  })
}

function gerar(hoje: Dia, acervo: Acervo): DocumentoDeExemplo[] {
  const pessoas = acervo<Funcionario>('funcionarios')
  const postos = new Map(
    acervo<Posto>('postos').map(posto => [posto.id, { ...posto, ...beneficiosDoPosto(posto, hoje) }]),
  )
  const lotacoes = new Map(acervo<Lotacao>('escalas').map(lotacao => [lotacao.funcionarioId, lotacao]))
  const postoDe = (id: string) => postos.get(lotacoes.get(id)?.postoId ?? '')
  const comBeneficios = pessoas
    .filter(({ vinculo }) => vinculo !== 'Freelancer')
    .map(pessoa => {
      const beneficios = beneficiosDaPessoa(pessoa, postoDe(pessoa.id), hoje)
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
  const config = { ...PARAMETROS_DO_DP_PADRAO, cargos: [...CARGOS], ...ajustes }
  return [
    documento('config', { id: 'dp', ...ajustes }),
    ...[...postos.values()].flatMap(posto => {
      const beneficios = beneficiosDoPosto(posto, hoje)
      return beneficios ? documento('postos', { id: posto.id, ...beneficios }) : []
    }),
    ...comBeneficios.map(({ pessoa, beneficios }) => documento('funcionarios', { id: pessoa.id, ...beneficios })),
    ...ferias.flatMap(periodo => {
      const ficha = porId.get(periodo.funcionarioId)
      return ficha && periodo.inicio <= hoje
        ? [documento('ferias', { id: periodo.id, ...feriasPagas(periodo, ficha) })]
        : []
    }),
    ...fichas
      .filter(({ status }) => status !== 'Desligado')
      .flatMap(({ id }, i) => (i % 3 ? [] : [documento('portal_pessoas', { id, funcionarioId: id, ativo: true })])),
    ...pedidos(hoje, { fichas, lotacoes, postos, ferias, config }).map(pedido =>
      documento('beneficios_pedidos', pedido),
    ),
  ]
}

export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro'], gerar }
