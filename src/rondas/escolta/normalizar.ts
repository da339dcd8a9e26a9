/*
 * Reads stored documents of unknown content into complete Escolta and AlertaDeEscolta objects.
 * Fields are taken one by one, with a limit on length or range and a fallback where one is needed,
 * so readers can rely on the shape whatever was saved. Nested parts have their own readers: a part
 * that means nothing without certain fields becomes null, and list entries lacking their key are
 * left out. The id is passed in by the caller and not read from the document.
 */
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { inteiroEntre, numero, numeroEntre, osConhecidos, texto, umDe } from '@/frota/regras/valores'
import type {
  AlertaDeEscolta,
  BaixaDaEscolta,
  CautelaDaEscolta,
  Escolta,
  GuarnicaoReduzida,
  LiberacaoDaEscolta,
  LugarDaEscolta,
  PapelNaEscolta,
  PontoDaEscolta,
  StatusDaEscolta,
} from './tipos'

/**
 * A status outside this list is read as 'planejada'.
 */
const STATUS: readonly StatusDaEscolta[] = ['planejada', 'em_rota', 'entregue', 'encerrada', 'cancelada']
/**
 * A role outside this list is read as 'vigilante', so bad data does not make anyone chief or
 * driver.
 */
const PAPEIS: readonly PapelNaEscolta[] = ['chefe', 'motorista', 'vigilante']

/**
 * In characters of the data URL; shared by the sign-off, the receiver and the signed terms.
 */
const TAMANHO_DA_ASSINATURA = 200_000
/**
 * In metres, used when a point has no whole radius between 50 and 5000.
 */
const RAIO_PADRAO_M = 300
/**
 * In metres, used when the mission has no whole corridor width between 100 and 50,000.
 */
const CORREDOR_PADRAO_M = 1000

/** Um ponto de controle é um pátio, um pedágio, um posto: passa-se perto, e não em cima. */
export const normalizarRaio = (raioM: unknown): number => inteiroEntre(raioM, 50, 5000) ?? RAIO_PADRAO_M

/**
 * Instants stay as text and are not checked to be dates, so whoever parses one must allow for an
 * empty or odd value.
 */
const instante = (valor: unknown): string => texto(valor, 40)

/**
 * Latitude and longitude are judged separately, so one can be null while the other is not; code
 * that needs a position has to test both.
 */
const normalizarLugar = (valor: unknown): LugarDaEscolta => {
  const { nome, endereco, lat, lng } = comoMapa(valor)
  return {
    nome: texto(nome, 200),
    endereco: texto(endereco, 300),
    lat: numeroEntre(lat, -90, 90),
    lng: numeroEntre(lng, -180, 180),
  }
}

/**
 * A point without an id takes one from its position: the third becomes 'p3'. Since pontosCumpridos
 * refers to points by id, such a fallback holds only while the order of the list stays the same.
 */
const normalizarPonto = (valor: unknown, i: number): PontoDaEscolta => {
  const { id, previstoMin, raioM } = comoMapa(valor)
  // Zero is a valid expected time and is kept, so the test is against null; 12.4 becomes 12, and a
  // negative value becomes null.
  const previsto = numero(previstoMin)
  return {
    ...normalizarLugar(valor),
    id: texto(id, 40) || `p${i + 1}`,
    previstoMin: previsto !== null && previsto >= 0 ? Math.round(previsto) : null,
    raioM: normalizarRaio(raioM),
  }
}

/**
 * Keyed by the uid of each person. integra has three states: true, false, and null when no boolean
 * was stored, so null must not be read as damaged.
 */
const normalizarCautelas = (valor: unknown): Record<string, CautelaDaEscolta> =>
  Object.fromEntries(
    Object.entries(comoMapa(valor)).map(([uid, guardada]) => {
      const c = comoMapa(guardada)
      const fotos = comoMapa(c.fotos)
      return [
        uid,
        {
          armaId: texto(c.armaId, 100),
          armaDesc: texto(c.armaDesc, 200),
          coleteId: texto(c.coleteId, 100),
          coleteDesc: texto(c.coleteDesc, 200),
          cargas: numero(c.cargas) ?? 0,
          em: instante(c.em),
          fotos: { arma: texto(fotos.arma, 400), colete: texto(fotos.colete, 400), municao: texto(fotos.municao, 400) },
          pessoa: texto(c.pessoa, 200),
          integra: typeof c.integra === 'boolean' ? c.integra : null,
          avaria: texto(c.avaria, 500),
        },
      ]
    }),
  )

function normalizarBaixa(valor: unknown): BaixaDaEscolta | null {
  const b = comoMapa(valor)
  // Who gave the sign-off decides whether there is one: unless por is 'cliente' or 'empresa' the
  // result is null, even if other fields are filled.
  const por = umDe(b.por, ['cliente', 'empresa'], null)
  return (
    por && {
      por,
      nome: texto(b.nome, 200),
      documento: texto(b.documento, 40),
      assinaturaPng: texto(b.assinaturaPng, TAMANHO_DA_ASSINATURA),
      em: instante(b.em),
      observacao: texto(b.observacao, 1000),
      relatorioEnviado: b.relatorioEnviado === true,
    }
  )
}

/** O que têm em comum os dois termos que alguém do escritório assina. */
const termoAssinado = (t: Record<string, unknown>) => ({
  porUid: texto(t.porUid, 128),
  porNome: texto(t.porNome, 200),
  em: instante(t.em),
  justificativa: texto(t.justificativa, 1000),
  assinaturaPng: texto(t.assinaturaPng, TAMANHO_DA_ASSINATURA),
  versaoDoTermo: texto(t.versaoDoTermo, 40),
  termo: texto(t.termo, 3000),
})

/**
 * A release ties a person to the documents excused, so an entry without a funcionarioId or without
 * a known key is dropped. Other blanks, such as an empty term or deadline, do not remove it.
 */
export const normalizarLiberacoes = (valor: unknown): LiberacaoDaEscolta[] =>
  comoLista(valor)
    .map(comoMapa)
    .map(l => ({
      funcionarioId: texto(l.funcionarioId, 100),
      nome: texto(l.nome, 200),
      chaves: osConhecidos(l.chaves, ['cnv', 'curso']),
      ...termoAssinado(l),
      lancarAte: texto(l.lancarAte, 10),
    }))
    .filter(({ funcionarioId, chaves }) => funcionarioId && chaves.length > 0)

function normalizarGuarnicaoReduzida(valor: unknown): GuarnicaoReduzida | null {
  const g = comoMapa(valor)
  const guarnicao = { ...termoAssinado(g), resumo: texto(g.resumo, 300) }
  // Without the signer's name and the instant of signing, the reduced crew counts as not
  // authorised; the other fields may be empty.
  return guarnicao.porNome && guarnicao.em ? guarnicao : null
}

function normalizarPosicao(valor: unknown): Escolta['ultimaPosicao'] {
  const p = comoMapa(valor)
  const lat = numero(p.lat)
  const lng = numero(p.lng)
  // Half a position is no position. The test is against null because 0 is a valid coordinate.
  if (lat === null || lng === null) return null
  return {
    uid: texto(p.uid, 128),
    lat,
    lng,
    em: instante(p.em),
    lidaEm: instante(p.lidaEm),
    precisaoM: numero(p.precisaoM) ?? 0,
    distRotaM: numero(p.distRotaM),
    foraCorredor: p.foraCorredor === true,
  }
}

function normalizarRecebedor(valor: unknown): Escolta['recebedor'] {
  const r = comoMapa(valor)
  // Only a map with no keys means that there is no receiver; a partly filled one is kept, with its
  // gaps as empty text.
  if (!Object.keys(r).length) return null
  return {
    nome: texto(r.nome, 200),
    documento: texto(r.documento, 40),
    foto: texto(r.foto, 400),
    assinaturaPng: texto(r.assinaturaPng, TAMANHO_DA_ASSINATURA),
    em: instante(r.em),
  }
}

/**
 * An empty text becomes an empty list, which flatMap removes: ['a', '', 'b'] gives ['a', 'b'].
 */
const textosDe = (valor: unknown, maximo: number): string[] =>
  comoLista(valor).flatMap(item => texto(item, maximo) || [])

/** Toda missão guardada se lê por aqui, na central, no telefone, no servidor e no papel. */
export function normalizarEscolta(documento: unknown, id: string): Escolta {
  const e = comoMapa(documento)
  const carga = comoMapa(e.carga)
  const rota = comoMapa(e.rota)
  const provaVida = comoMapa(e.provaVida)
  // Flags must be exactly true, so 1 or 'true' leaves an option off. Vehicles without veiculoId
  // and crew without funcionarioId are dropped, since other records are matched to them by those
  // ids.
  return {
    id,
    codigo: texto(e.codigo, 30),
    status: umDe(e.status, STATUS, 'planejada'),
    clienteId: texto(e.clienteId, 100),
    clienteNome: texto(e.clienteNome, 200),
    carga: {
      descricao: texto(carga.descricao, 500),
      nota: texto(carga.nota, 100),
      apolice: texto(carga.apolice, 100),
    },
    origem: normalizarLugar(e.origem),
    destino: normalizarLugar(e.destino),
    pontos: comoLista(e.pontos).map(normalizarPonto),
    saidaPrevista: instante(e.saidaPrevista),
    ufAutorizada: texto(e.ufAutorizada, 2).toUpperCase(),
    interestadual: e.interestadual === true,
    avisoInterestadualEm: instante(e.avisoInterestadualEm),
    rota: {
      pontos: comoLista(rota.pontos).flatMap(par => {
        // The loose comparison also catches the undefined left by a pair with fewer than two
        // items, while keeping 0. The valid pair is wrapped once more because flatMap removes one
        // level of nesting.
        const [lat, lng] = comoLista(par).map(numero)
        return lat != null && lng != null ? [[lat, lng] as [number, number]] : []
      }),
      distanciaM: numero(rota.distanciaM),
      duracaoS: numero(rota.duracaoS),
      fonte: umDe(rota.fonte, ['google', 'reta'], ''),
    },
    config: { corredorM: inteiroEntre(comoMapa(e.config).corredorM, 100, 50_000) ?? CORREDOR_PADRAO_M },
    viaturas: comoLista(e.viaturas)
      .map(comoMapa)
      .map(v => ({ veiculoId: texto(v.veiculoId, 100), placa: texto(v.placa, 20), nome: texto(v.nome, 200) }))
      .filter(({ veiculoId }) => veiculoId),
    equipe: comoLista(e.equipe)
      .map(comoMapa)
      .map(t => ({
        uid: texto(t.uid, 128),
        funcionarioId: texto(t.funcionarioId, 100),
        nome: texto(t.nome, 200),
        veiculoId: texto(t.veiculoId, 100),
        papel: umDe(t.papel, PAPEIS, 'vigilante'),
        armaId: texto(t.armaId, 100),
        armaDesc: texto(t.armaDesc, 200),
        coleteId: texto(t.coleteId, 100),
        coleteDesc: texto(t.coleteDesc, 200),
      }))
      .filter(({ funcionarioId }) => funcionarioId),
    equipeUids: textosDe(e.equipeUids, 128),
    cautelaSaida: normalizarCautelas(e.cautelaSaida),
    cautelaVolta: normalizarCautelas(e.cautelaVolta),
    vistorias: Object.fromEntries(
      Object.entries(comoMapa(e.vistorias)).map(([veiculoId, valor]) => {
        // Keyed by vehicle; either id may be empty, so each has to be tested on its own.
        const { retiradaId, devolucaoId } = comoMapa(valor)
        return [veiculoId, { retiradaId: texto(retiradaId, 100), devolucaoId: texto(devolucaoId, 100) }]
      }),
    ),
    pontosCumpridos: textosDe(e.pontosCumpridos, 40),
    ultimaPosicao: normalizarPosicao(e.ultimaPosicao),
    provaVida: {
      proximaEm: instante(provaVida.proximaEm),
      pendenteDesde: instante(provaVida.pendenteDesde),
      pendenteAte: instante(provaVida.pendenteAte),
      contagem: numero(provaVida.contagem) ?? 0,
    },
    alertasAbertos: numero(e.alertasAbertos) ?? 0,
    recebedor: normalizarRecebedor(e.recebedor),
    criadaEm: instante(e.criadaEm),
    criadaPorNome: texto(e.criadaPorNome, 200),
    iniciadaEm: instante(e.iniciadaEm),
    iniciadaPorNome: texto(e.iniciadaPorNome, 200),
    entregueEm: instante(e.entregueEm),
    encerradaEm: instante(e.encerradaEm),
    canceladaEm: instante(e.canceladaEm),
    motivoCancelamento: texto(e.motivoCancelamento, 500),
    observacoes: texto(e.observacoes, 2000),
    baixaPeloCliente: e.baixaPeloCliente === true,
    temContraSenha: e.temContraSenha === true,
    baixa: normalizarBaixa(e.baixa),
    liberacoes: normalizarLiberacoes(e.liberacoes),
    guarnicaoReduzida: normalizarGuarnicaoReduzida(e.guarnicaoReduzida),
    avisarClienteNosPontos: e.avisarClienteNosPontos === true,
    confirmacaoFacial: e.confirmacaoFacial === true,
    fotoDoRostoNoRelatorio: e.fotoDoRostoNoRelatorio === true,
    rostosNoInicio: comoLista(e.rostosNoInicio)
      .map(comoMapa)
      .map(r => ({
        funcionarioId: texto(r.funcionarioId, 100),
        nome: texto(r.nome, 200),
        em: instante(r.em),
        distancia: numero(r.distancia) ?? 0,
        foto: texto(r.foto, 400),
      })),
  }
}

/**
 * An alert is kept even with blank fields, as nothing here returns null. Only the number 2 gives
 * level 2; anything else, including the text '2', gives 1.
 */
export function normalizarAlerta(documento: unknown, id: string): AlertaDeEscolta {
  const a = comoMapa(documento)
  return {
    id,
    escoltaId: texto(a.escoltaId, 100),
    tipo: texto(a.tipo, 40),
    texto: texto(a.texto, 500),
    abertoEm: instante(a.abertoEm),
    assumidoEm: instante(a.assumidoEm),
    assumidoPorNome: texto(a.assumidoPorNome, 200),
    encerradoEm: instante(a.encerradoEm),
    encerradoPorNome: texto(a.encerradoPorNome, 200),
    motivo: texto(a.motivo, 500),
    tempoRespostaS: numero(a.tempoRespostaS),
    nivel: a.nivel === 2 ? 2 : 1,
  }
}
