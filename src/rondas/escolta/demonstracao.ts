/*
 * Builds the escort examples for the demonstration: weapons and vests, missions with their events,
 * one incident with its alert and track, and logins for the field app. It draws people, vehicles,
 * inspections and a client from what other parts have already produced, then turns each plan into
 * documents timed from a single moment. The material is made first, because the crews look up
 * their weapons and vests by the ids given there. Missions pass through normalizarEscolta before
 * being stored.
 */
import { fichaDerivada } from '@/almoxarifado/bens/fichaDerivada'
import { montarEventoDoAtivo } from '@/almoxarifado/bens/montarEvento'
import { numeroDoBem, sequenciaDoNumero } from '@/almoxarifado/bens/numeroDoBem'
import { lugarAlmoxarifado } from '@/almoxarifado/bens/vocabulario'
import type { Ativo } from '@/almoxarifado/tipos'
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import type { PontoDoRastro } from '@/comunicacao/posicao/compartilhar'
import { type Dia, somarDias, somarMeses } from '@/data/calendario/dias'
import { diaNoFuso, fimDoDiaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { estadoDoVeiculo } from '@/frota/regras/frota'
import { lerVeiculo } from '@/frota/regras/veiculo'
import type { Vistoria } from '@/frota/tipos'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { CATEGORIA_DA_ARMA, CATEGORIA_DO_COLETE, normalizarBem } from './bemDaEscolta'
import { juntarSaida } from './formularioDaEscolta'
import {
  lancarDocumentoAte,
  resumoDaGuarnicao,
  termoDaGuarnicaoReduzida,
  termoDeLiberacao,
  VERSAO_DOS_TERMOS,
} from './liberacoes'
import { normalizarEscolta } from './normalizar'
import { rotaReta } from './rota'
import type { AlertaDeEscolta, CautelaDaEscolta, Escolta, EventoDeEscolta, StatusDaEscolta } from './tipos'

const MINUTO = 60_000
const CENTRAL = QUEM_ENTRA.operacoes
const iso = (ms: number): string => new Date(ms).toISOString()

/**
 * A plan can start or end only at one of these keys. The toll also serves as the checkpoint on the
 * way to the mountain depot and as the direction of the incident's track.
 */
const LUGARES = {
  porto: { nome: 'Porto do Rio', endereco: 'Av. Rodrigues Alves, 10, Rio de Janeiro', lat: -22.8953, lng: -43.1817 },
  pedagio: {
    nome: 'Pedágio da Washington Luís',
    endereco: 'Rod. Washington Luís, km 104',
    lat: -22.6412,
    lng: -43.2837,
  },
  serra: {
    nome: 'Centro de distribuição da Serra',
    endereco: 'Rua do Imperador, 800, Petrópolis',
    lat: -22.5112,
    lng: -43.1779,
  },
  galeao: {
    nome: 'Terminal de cargas do Galeão',
    endereco: 'Estrada do Galeão, Rio de Janeiro',
    lat: -22.8089,
    lng: -43.2436,
  },
  niteroi: { nome: 'Depósito de Niterói', endereco: 'Av. Feliciano Sodré, 200, Niterói', lat: -22.8819, lng: -43.1178 },
} as const

/** As armas e os coletes das escoltas, que moram no cofre da sede. */
function material(hoje: Dia, jaHa: readonly Ativo[]): DocumentoDeExemplo[] {
  // Numbering goes on from the highest number in use: if that is 40, the twelve new items take 41
  // to 52. The 0 covers an empty list, for which Math.max alone would give -Infinity.
  const ultimo = Math.max(0, ...jaHa.map(({ patrimonio }) => sequenciaDoNumero(patrimonio)))
  return Array.from({ length: 12 }, (_, i) => {
    // Positions 0 to 5 are weapons and 6 to 11 are vests. The remainder by 6 restarts the count
    // for the ids, so each kind runs from 1 to 6 and gerar can pair a weapon and a vest by the
    // same number.
    const ehArma = i < 6
    const patrimonio = numeroDoBem(ultimo + i + 1)
    // Expiry dates run from 300 to 520 days ahead (300 + 11 × 20), so none of the items has
    // expired on the day of the demonstration.
    const validade = somarDias(hoje, 300 + i * 20)
    const bem: Ativo = {
      id: `${ehArma ? 'arma' : 'colete'}-escolta-${(i % 6) + 1}`,
      patrimonio,
      natureza: 'unico',
      propriedade: 'empresa',
      criticidade: 'A',
      dataAquisicao: somarMeses(`${hoje.slice(0, 7)}-10`, -14),
      ...(ehArma
        ? {
            categoria: CATEGORIA_DA_ARMA,
            marca: 'Serrana',
            modelo: 'Pistola .380',
            serie: `PS-${4410 + i}`,
            valorAquisicaoCentavos: 6_800_00,
            especificacoes: {
              especie: 'Pistola',
              calibre: '.380',
              validadeCR: validade,
              validadeGuiaTrafego: validade,
            },
          }
        : {
            categoria: CATEGORIA_DO_COLETE,
            serie: `CB-${6200 + i}`,
            valorAquisicaoCentavos: 1_450_00,
            especificacoes: { nivel: 'III-A', tamanho: i % 2 ? 'M' : 'G', validadeCA: validade },
          }),
    }
    // Noon in UTC is still the same calendar day in Brazil, whereas midnight would fall on the
    // evening before.
    const quando = `${bem.dataAquisicao}T12:00:00.000Z`
    const entrada = { tipo: 'entrada', destino: lugarAlmoxarifado, condicaoDepois: 'bom' } as const
    const conferidoEm = `${somarDias(hoje, -3)}T12:00:00.000Z`
    // An entry and a later count form the history of the item. The record stored below is derived
    // from these same events, so the two have to change together.
    const eventos = [
      { id: `${bem.id}-1`, ...montarEventoDoAtivo(bem, entrada, CENTRAL, quando) },
      { id: `${bem.id}-2`, ...montarEventoDoAtivo(bem, { tipo: 'contagem' }, CENTRAL, conferidoEm) },
    ]
    // The derived fields are spread after the item's own, so they win where both define the same
    // key.
    return [
      documento('ativos', { ...bem, ...fichaDerivada(eventos), clienteId: null, derivadoEm: conferidoEm }),
      ...eventos.map(evento => documento('ativos_eventos', evento)),
    ]
  }).flat()
}

interface Plano {
  status: StatusDaEscolta
  /** Em minutos, de agora. */
  saida: number
  de: keyof typeof LUGARES
  ate: keyof typeof LUGARES
  carga: string
  /**
   * Positions in the list from quemEscolta. Their order sets the roles: first the chief, then the
   * driver, then guards.
   */
  gente: readonly number[]
  /**
   * Spread last over the mission, so it overrides what gerar computes. Setting baixaPeloCliente
   * here also adds the client's signed closing.
   */
  extra?: Partial<Escolta>
  /** Parou no caminho e avisou a central, que tratou do caso. */
  comOcorrencia?: true
}

/** Nenhuma está na rua: uma escolta vive das notícias do telefone, e depois de feitos os exemplos ninguém as daria. */
const PLANOS: readonly Plano[] = [
  {
    status: 'encerrada',
    saida: -3 * 1440,
    de: 'porto',
    ate: 'serra',
    carga: 'Eletrônicos em dois caminhões',
    gente: [1, 2, 3, 4],
    extra: { baixaPeloCliente: true, temContraSenha: true },
  },
  {
    status: 'cancelada',
    saida: -2 * 1440,
    de: 'galeao',
    ate: 'niteroi',
    carga: 'Medicamentos refrigerados',
    gente: [1, 2, 3, 4],
  },
  {
    status: 'encerrada',
    saida: -26 * 60,
    de: 'galeao',
    ate: 'niteroi',
    carga: 'Medicamentos refrigerados',
    gente: [1, 2],
    extra: { baixaPeloCliente: true },
  },
  {
    status: 'encerrada',
    saida: -8 * 60,
    de: 'porto',
    ate: 'serra',
    carga: 'Peças de reposição',
    gente: [3, 4, 5, 6],
    comOcorrencia: true,
  },
  { status: 'planejada', saida: 1440, de: 'porto', ate: 'niteroi', carga: 'Joias para exposição', gente: [0, 1] },
]

/** Quem faz escolta: os que têm o curso, e outros vigilantes. O primeiro é quem entra na demonstração como colaborador. */
function quemEscolta(acervo: Acervo): Funcionario[] {
  // People who have left are removed before anything else, so the search for the collaborator
  // below depends on that person still being active.
  const fichas = acervo<Funcionario>('funcionarios').filter(({ desligamentoEm }) => !desligamentoEm)
  const vigilantes = fichas.filter(({ cargo }) => cargo === 'Vigilante')
  const comCurso = vigilantes.filter(ficha => ficha.cursoEscoltaValidade)
  // Days are compared as text, which works because the year comes first. A missing validity
  // becomes an empty string and fails, and so does one that ends today.
  const emDia = comCurso.filter(({ cnvValidade = '' }) => cnvValidade > diaNoFuso(Date.now()))
  const colaborador = fichas.find(({ id }) => id === QUEM_ENTRA.colaborador.funcionarioId)!
  // Requiring that there be no course keeps this group apart from the previous one, so nobody
  // enters through both.
  const outros = vigilantes.filter(({ cnvValidade, cursoEscoltaValidade }) => cnvValidade && !cursoEscoltaValidade)
  // The order matters because plans refer to people by position. Seven places cover positions 0 to
  // 6, the highest a plan asks for.
  return [colaborador, ...emDia, ...outros].slice(0, 7)
}

/**
 * Crews and logins both take their uid from here, which is what makes a crew member and the
 * matching account the same person.
 */
const uidDe = ({ id }: Pick<Funcionario, 'id'>): string =>
  id === QUEM_ENTRA.colaborador.funcionarioId ? QUEM_ENTRA.colaborador.uid : `conta-${id}`

function gerar(hoje: Dia, acervo: Acervo): DocumentoDeExemplo[] {
  // For today this is the present moment; for a past day it is the end of that day. Every mission
  // time is an offset from it.
  const agora = Math.min(Date.now(), fimDoDiaNoFuso(hoje)!)
  const ano = hoje.slice(0, 4)
  const gente = quemEscolta(acervo)
  const doCofre = material(hoje, acervo<Ativo>('ativos'))
  // The material also contains events, so it is filtered down to the items. They go through
  // normalizarBem to give the crews the same descriptions used for stored assets.
  const bens = new Map(
    doCofre.filter(d => d.colecao === 'ativos').map(({ id, dados }) => [id, normalizarBem(dados, id)]),
  )
  // Takes vehicles that are available, have no open maintenance and are not motorcycles, then
  // keeps the last ones, one per plan. The loop reads them by plan position, so there must be as
  // many vehicles as plans.
  const carros = acervo('veiculos')
    .map(dados => lerVeiculo(dados, dados.id))
    .filter(
      carro => estadoDoVeiculo(carro).estado === 'disponivel' && !carro.manutencao.abertas && carro.tipo !== 'moto',
    )
    .slice(-PLANOS.length)
  // Falls back to the first client when the preferred id is absent, so at least one client must
  // exist.
  const cliente = acervo<Cliente>('clientes').find(({ id }) => id === 'cliente-06') ?? acervo<Cliente>('clientes')[0]!
  const documentos = [...doCofre]
  const vistorias = acervo<Pick<Vistoria, 'id' | 'veiculoId' | 'tipo'>>('vistorias')

  for (const [i, { status, saida, de, ate, carga, gente: vao, extra, comOcorrencia }] of PLANOS.entries()) {
    const id = `escolta-${i + 1}`
    const codigo = `ESC-${ano}-${String(i + 1).padStart(4, '0')}`
    // The plan with -8 × 60 leaves 8 hours before agora, arrives 150 minutes later (5 h 30 before)
    // and ends 90 minutes after that, 4 hours before agora.
    const partida = agora + saida * MINUTO
    // Governs all that exists only after departure: custody of the weapons, inspections, delivery,
    // closing and their events. Cancelled and planned missions get none of it.
    const saiu = status === 'encerrada'
    const chegada = partida + 150 * MINUTO
    const fim = chegada + 90 * MINUTO
    const carro = carros[i]!
    // Takes the last matching inspection of this vehicle in the order of the collection, or an
    // empty id when there is none.
    const vistoria = (tipo: Vistoria['tipo']) =>
      vistorias.findLast(feita => feita.veiculoId === carro.id && feita.tipo === tipo)?.id ?? ''
    // A position with nobody behind it yields an empty array, so the crew simply comes out
    // smaller.
    const equipe = vao.flatMap((quem, n): Escolta['equipe'] => {
      const ficha = gente[quem]
      if (!ficha) return []
      // Position 3 takes weapon 4 and vest 4. Position 6 wraps round to number 1, shared with
      // position 0; no plan puts those two in the same crew.
      const [arma, colete] = [
        bens.get(`arma-escolta-${(quem % 6) + 1}`)!,
        bens.get(`colete-escolta-${(quem % 6) + 1}`)!,
      ]
      return [
        {
          uid: uidDe(ficha),
          funcionarioId: ficha.id,
          nome: ficha.nome,
          veiculoId: carro.id,
          papel: n === 0 ? 'chefe' : n === 1 ? 'motorista' : 'vigilante',
          armaId: arma.id,
          armaDesc: arma.descricao,
          coleteId: colete.id,
          coleteDesc: colete.descricao,
        },
      ]
    })
    // Records are keyed by uid, one per crew member. The condition stays null on the way out and
    // is filled in only on return.
    const cautelas = (em: number, volta: boolean) =>
      Object.fromEntries(
        equipe.map(({ uid, armaId, armaDesc, coleteId, coleteDesc }): [string, CautelaDaEscolta] => [
          uid,
          {
            armaId,
            armaDesc,
            coleteId,
            coleteDesc,
            cargas: 3,
            em: iso(em),
            fotos: { arma: '', colete: '', municao: '' },
            pessoa: CENTRAL.nome,
            integra: volta ? true : null,
            avaria: '',
          },
        ]),
      )
    const origem = LUGARES[de]
    const destino = LUGARES[ate]
    // Only missions to the mountain depot have a checkpoint, expected 45 minutes after departure.
    // The event further down marks it at 48.
    const pontos = ate === 'serra' ? [{ ...LUGARES.pedagio, id: 'p1', previstoMin: 45, raioM: 400 }] : []
    const rota = rotaReta([origem, ...pontos, destino])
    const viaturas = [{ veiculoId: carro.id, placa: carro.placa, nome: carro.modelo }]
    // The text passed in becomes the justification; the signer is the control room in every case.
    // Taking the earlier of now and departure keeps the signature out of the future: tomorrow's
    // mission is signed 3 hours before agora, and one that left 8 hours ago was signed 11 hours
    // ago.
    const assinou = (nome: string) => ({
      porUid: CENTRAL.uid,
      porNome: CENTRAL.nome,
      em: iso(Math.min(agora, partida) - 180 * MINUTO),
      justificativa: nome,
      assinaturaPng: assinaturaDeExemplo(CENTRAL.nome),
      versaoDoTermo: VERSAO_DOS_TERMOS,
    })
    const resumo = resumoDaGuarnicao({ viaturas, equipe })
    // Picks out the collaborator, for whom a release covering cnv and curso is written below. A
    // crew without that person gets an empty list.
    const semDocumento = equipe.filter(({ funcionarioId }) => funcionarioId === QUEM_ENTRA.colaborador.funcionarioId)
    // The midpoint between origin and toll, where the recorded track of the incident ends.
    const meio = { lat: (origem.lat + LUGARES.pedagio.lat) / 2, lng: (origem.lng + LUGARES.pedagio.lng) / 2 }

    // Spreading false or null adds nothing, so each conditional block appears only in missions of
    // the right status. The times inside follow one another: custody 30 minutes before departure,
    // return of the material 10 minutes before the end, and the client's closing 30 minutes after
    // it.
    const escolta = normalizarEscolta(
      {
        codigo,
        status,
        clienteId: cliente.id,
        clienteNome: cliente.nome,
        carga: { descricao: carga, nota: `NF ${48210 + i}`, apolice: '' },
        origem,
        destino,
        pontos,
        rota,
        saidaPrevista: juntarSaida(diaNoFuso(iso(partida)), horaDoInstante(partida)),
        ufAutorizada: 'RJ',
        viaturas,
        equipe,
        equipeUids: equipe.map(({ uid }) => uid),
        criadaEm: iso(Math.min(agora, partida) - 24 * 60 * MINUTO),
        criadaPorNome: CENTRAL.nome,
        avisarClienteNosPontos: false,
        ...(resumo && {
          guarnicaoReduzida: {
            ...assinou('Percurso curto, dentro da cidade, combinado com o cliente'),
            termo: termoDaGuarnicaoReduzida(codigo, resumo),
            resumo,
          },
        }),
        liberacoes: semDocumento.map(({ funcionarioId, nome }) => ({
          ...assinou('O cliente pediu a escolta para amanhã, e a ficha ainda não foi atualizada'),
          funcionarioId,
          nome,
          chaves: ['cnv', 'curso'],
          termo: termoDeLiberacao(nome, ['cnv', 'curso'], codigo),
          lancarAte: lancarDocumentoAte(hoje),
        })),
        ...(status === 'cancelada' && {
          canceladaEm: iso(partida - 120 * MINUTO),
          motivoCancelamento: 'O cliente adiou o embarque.',
        }),
        ...(saiu && {
          iniciadaEm: iso(partida),
          iniciadaPorNome: equipe[0]!.nome,
          cautelaSaida: cautelas(partida - 30 * MINUTO, false),
          vistorias: {
            [carro.id]: {
              retiradaId: vistoria('Retirada'),
              devolucaoId: vistoria('Devolução'),
            },
          },
          entregueEm: iso(chegada),
          pontosCumpridos: pontos.map(ponto => ponto.id),
          recebedor: {
            nome: 'Cláudio Reis',
            documento: '12.345.678-9',
            assinaturaPng: assinaturaDeExemplo('Cláudio Reis'),
            em: iso(chegada),
          },
          encerradaEm: iso(fim),
          cautelaVolta: cautelas(fim - 10 * MINUTO, true),
        }),
        ...(extra?.baixaPeloCliente && {
          baixa: {
            por: 'cliente',
            nome: 'Renata Prado',
            documento: '123.456.789-09',
            assinaturaPng: assinaturaDeExemplo('Renata Prado'),
            em: iso(fim + 30 * MINUTO),
          },
        }),
        ...extra,
      },
      id,
    )
    documentos.push(documento('escoltas', escolta))

    const quem = equipe[0]!
    // The id is made of mission and type, so a type can occur only once per mission; a second
    // event of the same type would need its own id in mais. The chief is the default author, and
    // mais, spread last, can replace that, as the creation by the control room does.
    const evento = (tipo: EventoDeEscolta['tipo'], ms: number, mais: Partial<EventoDeEscolta> = {}) =>
      documento<EventoDeEscolta>('escoltas_eventos', {
        id: `${id}-${tipo}`,
        escoltaId: id,
        tipo,
        uid: quem.uid,
        nome: quem.nome,
        em: iso(ms),
        lat: null,
        lng: null,
        precisaoM: null,
        pontoId: '',
        motivo: '',
        texto: '',
        fotos: [],
        criadoEm: iso(ms),
        ...mais,
      })
    documentos.push(evento('criada', Date.parse(escolta.criadaEm), { uid: CENTRAL.uid, nome: CENTRAL.nome }))
    if (saiu)
      documentos.push(
        evento('iniciada', partida),
        evento('estou_bem', partida + 31 * MINUTO),
        ...(pontos.length ? [evento('ponto', partida + 48 * MINUTO, { pontoId: 'p1' })] : []),
        evento('entregue', chegada),
        evento('encerrada', fim),
      )
    if (comOcorrencia) {
      // The stop comes at minute 40, the warning at 68, somebody takes it on at 70 and it is
      // closed at 83. The response time of 120 seconds in the alert is the gap between 68 and 70,
      // so those values must change together.
      const avisou = partida + 68 * MINUTO
      const texto = 'Caminhão com pneu baixo; paramos para calibrar.'
      documentos.push(
        evento('parada', partida + 40 * MINUTO, { motivo: 'mecanica' }),
        evento('ocorrencia', avisou, { texto }),
        documento<AlertaDeEscolta>('escoltas_alertas', {
          id: `${id}-ocorrencia`,
          escoltaId: id,
          tipo: 'ocorrencia',
          texto: `${quem.nome}: ${texto}`,
          abertoEm: iso(avisou),
          assumidoEm: iso(avisou + 2 * MINUTO),
          assumidoPorNome: CENTRAL.nome,
          encerradoEm: iso(avisou + 15 * MINUTO),
          encerradoPorNome: CENTRAL.nome,
          motivo: 'Pneu calibrado; seguiram viagem.',
          tempoRespostaS: 120,
          nivel: 1,
        }),
        ...Array.from({ length: 40 }, (_, n) => {
          // Forty points two minutes apart cover departure to minute 78, which includes both the
          // stop and the warning.
          const em = iso(partida + n * 2 * MINUTO)
          // A straight line from origin to midpoint. Dividing by 39 rather than 40 puts n = 0
          // exactly on the origin and n = 39 exactly on the midpoint.
          const onde = (grau: 'lat' | 'lng') => origem[grau] + ((meio[grau] - origem[grau]) * n) / 39
          // The local day is stored with the point because useTrajeto queries this collection by
          // uid and dia. A track that crosses midnight is therefore split between two days.
          return documento<PontoDoRastro & { id: string }>('equipe_rastro', {
            id: `${quem.uid}_${id}-${n}`,
            uid: quem.uid,
            nome: quem.nome,
            lat: onde('lat'),
            lng: onde('lng'),
            em,
            precisaoM: 12,
            dia: diaNoFuso(em),
          })
        }),
      )
    }
  }

  // Sem login no aplicativo de campo ninguém entra numa guarnição.
  const logins = acervo<Funcionario>('funcionarios')
    .filter(({ cursoEscoltaValidade, desligamentoEm }) => cursoEscoltaValidade && !desligamentoEm)
    .map(ficha =>
      documento<PerfilDeUsuario & { id: string }>('usuarios', {
        id: uidDe(ficha),
        uid: uidDe(ficha),
        nome: ficha.nome,
        role: 'Colaborador',
        ativo: true,
        funcionarioId: ficha.id,
      }),
    )
  // The year's counter records the number of plans, which equals the last code given in the loop,
  // ending in 0005. A plan added to the list moves both.
  return [...documentos, ...logins, documento('escoltas_numeros', { id: ano, ultimo: PLANOS.length })]
}

/**
 * The parts named here must come first, since gerar reads their documents and asserts that the
 * collaborator, a client and enough vehicles are there.
 */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'frota', 'almoxarifado/bens'],
  gerar,
}
