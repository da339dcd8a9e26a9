/*
 * Turns a fixed table of examples into the demonstration's proposals, dated backwards from the day
 * it is given. Each row first becomes a draft from a template, a client and a company. Rows
 * already sent go on through pricing, document data, the frozen paper and, when they have
 * readings, the slide count, in that order, since each step uses earlier results. Two things carry
 * over from row to row: the leads not yet used and the last number given in each year. Besides the
 * proposals, it returns reading sessions, linked leads and one numbering document per year.
 */
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { PRACA, SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import type { Instrumento, Sindicato } from '@/convencoes/instrumentos'
import { fonteDaBase } from '@/data/base/fonte'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { horaPassada } from '@/data/demonstracao/horaPassada'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { comPadroes, type IdentidadeVisual } from '@/shell/identidade/identidade'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { montarContextoDoDeck } from '../apresentacao/contexto'
import { slidesQueSaem } from '../apresentacao/slidesDoDeck'
import { layoutsPorId } from '../layouts/catalogo'
import { ligarPropostaAoLead } from '../leads/propostaDoLead'
import { CAMADA_VAZIA } from './camadas'
import { congelarProposta } from './congelarProposta'
import { dataBaseEmTexto } from './convencaoDaProposta'
import { composicaoDoDocumento, dadosDoDocumento, regimesDaProposta } from './dadosDoDocumento'
import { MODELOS_DE_PROPOSTA, postosDoModelo } from './modelosDeProposta'
import { novaProposta } from './novaProposta'
import { precificarProposta, type RegrasDoPreco } from './precoDaProposta'
import type { LeituraDaProposta, Proposta, StatusDaProposta } from './tipos'

/**
 * Optional fields switch parts of the generated proposal on. On a draft row, leituras would have
 * no effect, because drafts leave the loop before readings are made.
 */
interface Exemplo {
  status: StatusDaProposta
  /**
   * Must be the id of an entry in MODELOS_DE_PROPOSTA, since the lookup assumes a match, and a key
   * of ABERTURAS for the opening text.
   */
  modelo: string
  /** Há quantos dias foi enviada, ou começada. */
  dias: number
  descontoPct?: number
  /** Quantas vezes o cliente abriu a apresentação. */
  leituras?: number
  /** Vem de um lead que virou cliente. */
  doLead?: true
}

/**
 * Position matters: it gives the id and the seed, picks the client when there is no lead, and
 * leaves the last two rows half filled. The sent rows run from oldest to newest, so their numbers
 * grow with their dates.
 */
const EXEMPLOS: readonly Exemplo[] = [
  { status: 'Aceita', modelo: 'portaria-24h', dias: 200, doLead: true },
  { status: 'Aceita', modelo: 'vigilancia-24h', dias: 150, descontoPct: 3, doLead: true },
  { status: 'Recusada', modelo: 'industria', dias: 120 },
  { status: 'Aceita', modelo: 'condominio', dias: 95, descontoPct: 5, doLead: true },
  { status: 'Enviada', modelo: 'escritorio', dias: 75 },
  { status: 'Recusada', modelo: 'escritorio', dias: 48, descontoPct: 2 },
  { status: 'Aceita', modelo: 'portaria-24h', dias: 20, leituras: 4, doLead: true },
  { status: 'Enviada', modelo: 'condominio', dias: 14, leituras: 3 },
  { status: 'Enviada', modelo: 'vigilancia-24h', dias: 9, descontoPct: 5, leituras: 2 },
  { status: 'Enviada', modelo: 'industria', dias: 4 },
  { status: 'Enviada', modelo: 'portaria-24h', dias: 1 },
  { status: 'Rascunho', modelo: 'escritorio', dias: 12 },
  { status: 'Rascunho', modelo: 'condominio', dias: 6 },
  { status: 'Rascunho', modelo: 'vigilancia-24h', dias: 2 },
  { status: 'Rascunho', modelo: 'industria', dias: 0 },
]

/** Cada uma fala do que o modelo oferece. */
const ABERTURAS: Readonly<Record<string, string>> = {
  'portaria-24h': 'Depois da visita, ajustei a troca de turno para a portaria nunca ficar vazia.',
  'vigilancia-24h': 'A ronda da noite passa pela garagem, que foi onde houve o furto.',
  condominio: 'Vocês contaram que as folgas ficavam sem ninguém. Aqui cada folga já tem quem cubra.',
  escritorio: 'Quem chega encontra alguém na recepção, e a sala de reunião já limpa.',
  industria: 'O vigilante e o bombeiro estão lá dia e noite, e falam-se pelo rádio.',
}

const APARELHOS = ['celular', 'computador', 'celular', 'tablet'] as const

/**
 * Numbers from 0 to 15 each give one hexadecimal digit, so the token has 40 characters.
 */
const tokenDeExemplo = (sorteio: Sorteio): string =>
  Array.from({ length: 40 }, () => sorteio.inteiro(0, 15).toString(16)).join('')

const noDia = (dia: Dia, hora: string): string => horaPassada(`${dia}T${hora}`)

/** Onde ficam os postos dele. */
function localDe({ enderecoFiscal }: Cliente): string | undefined {
  if (!enderecoFiscal) return undefined
  const { bairro, cidade } = enderecoFiscal
  // In the city of PRACA the neighbourhood is enough; elsewhere the city follows it, as in
  // "Centro, Campinas".
  return cidade === PRACA.municipio ? bairro : `${bairro}, ${cidade}`
}

/** A da categoria: os acordos só mudam uma parte dela. */
function convencaoDe(empresaId: string, instrumentos: readonly Instrumento[], sindicatos: readonly Sindicato[]) {
  // Needs a CCT annexed to this company among the instruments; without one, reading its name below
  // would throw.
  const convencao = instrumentos.find(
    ({ tipo, anexos }) => tipo === 'CCT' && anexos?.some(anexo => anexo.empresaId === empresaId),
  )!
  // Only texts are kept, with no id, and the pricing further down gets an empty list of
  // conventions. A dataBaseMes of 3 becomes "3" and then "1º de março"; a missing one ends as an
  // empty text.
  return {
    nome: convencao.nome,
    sindicato: sindicatos.find(({ id }) => id === convencao.sindicatoLaboralId)?.nome,
    dataBase: dataBaseEmTexto(String(convencao.dataBaseMes)),
  }
}

/** Cada leitura passa pelos slides até parar num deles. */
function leiturasDe(proposta: Proposta, quantas: number, slides: number, dia: Dia): LeituraDaProposta[] {
  // Seeded by the proposal's id, apart from the draw that makes the token, so changing one does
  // not shift the other.
  const sorteio = criarSorteio(`leituras-${proposta.id}`)
  return Array.from({ length: quantas }, (_, i) => {
    // The first reading goes through the whole deck; later ones stop after a drawn number of
    // slides, which expects a deck of at least three.
    const lidos = i ? sorteio.inteiro(3, slides) : slides
    // Slides past the stopping point get 0 instead of being left out, so ms has one entry per
    // slide. A draw of 12 is stored as 12000 milliseconds.
    const ms = Array.from({ length: slides }, (_, slide) => (slide < lidos ? sorteio.inteiro(2, 45) * 1_000 : 0))
    // Start hours rise with the index, 10, 11, 12 and so on, which lets the first and last items
    // serve as first and last view. Minutes start at 10 so they have two digits.
    return {
      id: `leitura-${proposta.id}-${i + 1}`,
      propostaId: proposta.id,
      ms,
      totalMs: ms.reduce((soma, um) => soma + um, 0),
      inicioEm: noDia(dia, `${10 + i}:${sorteio.inteiro(10, 59)}`),
      aparelho: APARELHOS[i % APARELHOS.length]!,
    }
  })
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'convencoes', 'vendas/leads', 'vendas/precos'],
  gerar(hoje, acervo) {
    const configs = acervo<{ id: string }>('config')
    const dp = configs.find(({ id }) => id === 'dp') as Partial<ParametrosDoDp> | undefined
    const identidade = comPadroes((configs.find(({ id }) => id === 'layout') as Partial<IdentidadeVisual>) ?? null)
    // Stored parameters win over the defaults; when there is no "dp" document, spreading undefined
    // adds nothing.
    const config = { ...PARAMETROS_DO_DP_PADRAO, ...dp }
    const empresas = acervo<Empresa>('empresas')
    const clientes = acervo<Cliente>('clientes')
    // The filter makes a new array, so taking leads out of it later leaves the collection itself
    // untouched.
    const leads = acervo<Oportunidade>('oportunidades').filter(({ clienteId }) => clienteId)
    const instrumentos = acervo<Instrumento>('instrumentos')
    const sindicatos = acervo<Sindicato>('sindicatos')
    const { nome, tel: telefone } = acervo<Funcionario>('funcionarios').find(
      ({ id }) => id === QUEM_ENTRA.supervisor.funcionarioId,
    )!
    const supervisor = { nome, telefone }
    const ultimoNumero = new Map<string, number>()
    const documentos: DocumentoDeExemplo[] = []

    for (const [i, exemplo] of EXEMPLOS.entries()) {
      const sorteio = criarSorteio(`proposta-${i}`)
      // Takes leads from the end, each for one proposal at most. Once they run out, the row is
      // built as if it had no lead.
      const lead = exemplo.doLead ? leads.pop() : undefined
      // Without a matching lead, clients are picked three places apart: with 10 clients, row index
      // 4 gets index 12 % 10 = 2. With no clients the index is NaN, nothing is found and the row
      // is skipped.
      const cliente = clientes.find(({ id }) => id === lead?.clienteId) ?? clientes[(i * 3) % clientes.length]
      if (!cliente) continue
      const dia = somarDias(hoje, -exemplo.dias)
      const modelo = MODELOS_DE_PROPOSTA.find(({ id }) => id === exemplo.modelo)!
      const { itens, estrutura, prazoContratoMeses } = postosDoModelo(modelo, config.cargos)
      const criadoEm = noDia(dia, '09:10')
      // One post named exactly "Vigilante" is enough to give the whole proposal to VIGILANCIA.
      const empresaId = itens.some(({ cargo }) => cargo === 'Vigilante') ? VIGILANCIA : SERVICOS
      const empresa = empresas.find(({ id }) => id === empresaId)
      // novaProposta comes first so that the fields below replace its defaults. Posts and
      // equipment get ids from their position, which keeps them the same from one run to the next.
      const rascunho: Proposta = {
        ...novaProposta(),
        id: `proposta-${String(i + 1).padStart(2, '0')}`,
        itens: itens.map((item, lugar) => ({ ...item, id: `posto-${lugar + 1}` })),
        estrutura: estrutura.map((item, lugar) => ({ ...item, id: `equipamento-${lugar + 1}` })),
        ...(prazoContratoMeses && { prazoContratoMeses }),
        clienteId: cliente.id,
        clienteNome: cliente.nome,
        empresaId,
        local: localDe(cliente),
        modoTributo: 'calculado',
        regime: empresa?.regimeTributario,
        ...(exemplo.descontoPct && { descontoPct: exemplo.descontoPct }),
        ...(lead && { oportunidadeId: lead.id }),
        // Os últimos rascunhos ainda estão pela metade.
        ...(i < EXEMPLOS.length - 2 && {
          abertura: ABERTURAS[modelo.id]!,
          supervisor,
          convencao: convencaoDe(empresaId, instrumentos, sindicatos),
          assinante: { nome: QUEM_ENTRA.financeiro.nome, cargo: 'Comercial' },
        }),
        criadoEm,
        // Pode ter nascido nesta manhã: à tarde dela ainda não se chegou.
        atualizadoEm: [criadoEm, noDia(dia, '16:40')].sort()[1]!,
      }
      // Drafts stop here, before pricing, and use up no number, so the yearly sequence has no
      // gaps.
      if (exemplo.status === 'Rascunho') {
        documentos.push(documento('propostas', rascunho))
        continue
      }

      // The rules are those of the proposal's own day, not of today.
      const regras: RegrasDoPreco = { config, convencoes: [], dia, baseLegal: fonteDaBase() }
      const preco = precificarProposta(rascunho, regras)
      const ano = dia.slice(0, 4)
      // Each year counts from 1: the first proposal sent in 2026 is 2026/0001, the next 2026/0002.
      const sequencia = (ultimoNumero.get(ano) ?? 0) + 1
      ultimoNumero.set(ano, sequencia)
      const numero = `${ano}/${String(sequencia).padStart(4, '0')}`
      const marca = marcaDaEmpresa(empresa, identidade)
      // The number is added only to this copy, as the draft does not have it yet. Passing dia as
      // hoje gives the paper the date of sending.
      const dados = dadosDoDocumento({
        proposta: { ...rascunho, numero },
        clienteNome: cliente.nome,
        preco,
        textos: CAMADA_VAZIA,
        indicadores: null,
        regimes: regimesDaProposta(rascunho, preco.parametros),
        enderecoDoPortal: null,
        hoje: dia,
      })
      const em = noDia(dia, '16:40')
      const papelEnviado = congelarProposta({
        proposta: rascunho,
        dados,
        preco,
        marca: { empresa: marca.empresa, cor: marca.cor ?? null, sublinha: marca.sublinha ?? null },
        modelos: [],
        em,
      })
      // The price after negotiation, in centavos; the same amount goes to the stored values, the
      // acceptance and the lead, so the three agree.
      const totalMensalCentavos = preco.negociacao.precoNegociadoCentavos
      // The deck is put together here only to count the slides that come out, because each reading
      // needs one time per slide.
      const { dados: paraOsSlides, T } = composicaoDoDocumento(dados, preco.resultado, marca)
      const contexto = montarContextoDoDeck(papelEnviado.apresentacao, { dados: paraOsSlides, T })
      const leituras = exemplo.leituras
        ? leiturasDe(rascunho, exemplo.leituras, slidesQueSaem(contexto, layoutsPorId).length, somarDias(dia, 1))
        : []
      // The draft is spread first so that the status and the fields of sending replace what it
      // holds. With no readings, the length is 0 and the viewing fields are not written at all.
      const proposta: Proposta = {
        ...rascunho,
        status: exemplo.status,
        numero,
        clienteEmail: cliente.email ?? '',
        enviadaPorUid: QUEM_ENTRA.financeiro.uid,
        tokenPublico: tokenDeExemplo(sorteio),
        papelEnviado,
        valores: {
          totalMensalCentavos,
          totalAnualCentavos: 12 * totalMensalCentavos,
          pessoas: preco.resultado.pessoas,
          enviadaEm: dia,
        },
        ...(exemplo.status === 'Aceita' && {
          aceite: {
            nome: cliente.contatoNome || 'Síndica',
            totalMensalCentavos,
            em: noDia(somarDias(dia, 1), '18:20'),
          },
        }),
        ...(leituras.length && {
          visualizacoes: leituras.length,
          leiturasSessoes: leituras.length,
          primeiraVisualizacaoEm: leituras[0]!.inicioEm,
          ultimaVisualizacaoEm: leituras.at(-1)!.inicioEm,
          ultimaLeituraEm: leituras.at(-1)!.inicioEm,
        }),
      }
      documentos.push(
        documento('propostas', proposta),
        ...leituras.map(leitura => documento('propostas_leituras', leitura)),
      )
      if (lead) {
        // The id made for the link joins the lead's and the proposal's, so generating again gives
        // the same one.
        const enviada = { id: proposta.id, numero, valorMensalCentavos: totalMensalCentavos }
        const novoId = () => `${lead.id}-${proposta.id}`
        documentos.push(
          documento(
            'oportunidades',
            ligarPropostaAoLead(lead, enviada, { em, hoje: dia, por: lead.responsavel }, novoId),
          ),
        )
      }
    }
    // ultimo is the highest sequence given in that year: if all eleven sent rows fall in one year,
    // it is 11.
    return [
      ...documentos,
      ...[...ultimoNumero].map(([ano, ultimo]) => documento('propostas_numeracao', { id: ano, ultimo })),
    ]
  },
}
