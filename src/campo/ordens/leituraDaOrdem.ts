/*
 * Rebuilds a complete order from whatever was stored, field by field, putting a default where a
 * value is missing or of the wrong kind. Small readers bound the texts and filter the lists;
 * lerOrdem puts them together, and each history fact goes through lerFato, which in turn reads its
 * own acceptance. The moves and edits in gravarOrdem work on this result and not on the raw
 * document, so a default chosen here also weighs on what they decide.
 */
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { inteiroEntre, numero, texto, umDe } from '@/frota/regras/valores'
import { limparModelo, type Natureza } from '../plano/modelosDeOrdem'
import {
  type AceiteDaOrdem,
  type FatoDaOrdem,
  type OrdemServico,
  PRIORIDADES,
  SITUACOES,
  type SituacaoDaOrdem,
} from './ordemDeServico'

type Cru = Record<string, unknown>

/**
 * Bounds for free text and for names, ids and dates. The model editor's maximums fit inside them:
 * 5,000 for the scope, 2,000 for the guarantees, 300 for a checklist item, which is read with the
 * short one.
 */
const MAIOR_TEXTO = 5_000
const CURTO = 400

const curto = (valor: unknown) => texto(valor, CURTO)
/**
 * For fields where null means it has not happened or does not exist, such as concluidaEm or
 * proximaOsId; an empty text there becomes null.
 */
const ouNulo = (valor: unknown) => curto(valor) || null
/**
 * An item that reads as empty turns into an empty list, which flatMap drops, so no blank lines are
 * left among the instructions or risks.
 */
const textosDe = (valor: unknown): string[] => comoLista(valor).flatMap(item => texto(item, MAIOR_TEXTO) || [])
/**
 * Drops items whose id is not a non-empty string before ler sees them: { id: 7 } goes, { id: '7' }
 * stays. The others keep their order.
 */
const comId = <T>(valor: unknown, ler: (cru: Cru) => T): T[] =>
  comoLista(valor)
    .map(comoMapa)
    .flatMap(cru => (typeof cru.id === 'string' && cru.id ? ler(cru) : []))

/**
 * Serves the pause, the refusal and the cancellation alike. The date decides: without em the
 * result is null, even if a reason was stored.
 */
function lerDecisao(valor: unknown): OrdemServico['pausa'] {
  const { motivo, em, por } = comoMapa(valor)
  return curto(em) ? { motivo: texto(motivo, MAIOR_TEXTO), em: curto(em), por: curto(por) } : null
}

/**
 * An acceptance without the name of who gave it counts as none. The key semAssinaturaPorque is
 * present only when it has text, so its absence can be tested.
 */
function lerAceite(valor: unknown): AceiteDaOrdem | null {
  const cru = comoMapa(valor)
  if (!curto(cru.nome)) return null
  const { uid, nome } = comoMapa(cru.colhidoPor)
  return {
    nome: curto(cru.nome),
    documento: curto(cru.documento),
    cargo: curto(cru.cargo),
    observacao: texto(cru.observacao, MAIOR_TEXTO),
    nota: inteiroEntre(cru.nota, 1, 5),
    assinaturaUrl: ouNulo(cru.assinaturaUrl),
    em: curto(cru.em),
    colhidoPor: { uid: curto(uid), nome: curto(nome) },
    ...(curto(cru.semAssinaturaPorque) && { semAssinaturaPorque: curto(cru.semAssinaturaPorque) }),
  }
}

/**
 * A fact carries its own acceptance, apart from the order's aceite field, and has no such key when
 * lerAceite finds none.
 */
function lerFato(cru: Cru): FatoDaOrdem {
  const aceite = lerAceite(cru.aceite)
  return {
    em: curto(cru.em),
    porUid: curto(cru.porUid),
    por: curto(cru.por),
    acao: curto(cru.acao),
    texto: texto(cru.texto, MAIOR_TEXTO),
    ...(aceite && { aceite }),
  }
}

/** A ordem guardada, com o que lhe falte no lugar: um registro estragado não derruba a tela de ninguém. */
export function lerOrdem(guardada: object): OrdemServico {
  // The two timestamps pass through as they are, since gravarOrdem fills them with the server's
  // time and not with text. Among the flags, ativa holds unless it is exactly false, while
  // exigeFotos and exigeAceite need exactly true; a negative esperaMs becomes 0.
  const cru = guardada as Cru & Pick<OrdemServico, 'criadoEm' | 'atualizadoEm'>
  // These parts are cleaned by the same function as the models. The defaults enter only where it
  // returns undefined.
  const { campos = [], sla = { respostaHoras: 0, solucaoHoras: 0 }, natureza = 'servico' } = limparModelo(cru)
  const contato = comoMapa(cru.contato)
  return {
    id: curto(cru.id),
    numero: curto(cru.numero),
    ...(cru.origem === 'recorrente' && { origem: cru.origem }),
    abertaEm: curto(cru.abertaEm),
    dia: curto(cru.dia),
    modeloId: curto(cru.modeloId),
    clienteId: curto(cru.clienteId),
    clienteNome: curto(cru.clienteNome),
    postoId: curto(cru.postoId),
    postoNome: curto(cru.postoNome),
    contratoId: curto(cru.contratoId),
    contratoNumero: curto(cru.contratoNumero),
    empresaId: curto(cru.empresaId),
    local: curto(cru.local),
    contato: { nome: curto(contato.nome), cargo: curto(contato.cargo) },
    titulo: curto(cru.titulo),
    prioridade: umDe(cru.prioridade, Object.keys(PRIORIDADES) as OrdemServico['prioridade'][], 'normal'),
    natureza: natureza as Natureza,
    escopo: texto(cru.escopo, MAIOR_TEXTO),
    instrucoes: textosDe(cru.instrucoes),
    riscos: textosDe(cru.riscos),
    epis: textosDe(cru.epis),
    materiais: textosDe(cru.materiais),
    garantias: texto(cru.garantias, MAIOR_TEXTO),
    funcoes: textosDe(cru.funcoes),
    equipe: comId(cru.equipe, ({ id, nome, funcao }) => ({ id: curto(id), nome: curto(nome), funcao: curto(funcao) })),
    campos,
    respostas: Object.fromEntries(
      Object.entries(comoMapa(cru.respostas)).map(([id, resposta]) => [id, texto(resposta, MAIOR_TEXTO)]),
    ),
    checklist: comId(cru.checklist, item => ({
      id: curto(item.id),
      texto: curto(item.texto),
      obrigatorio: item.obrigatorio === true,
      feito: item.feito === true,
    })),
    observacao: texto(cru.observacao, MAIOR_TEXTO),
    responsavelId: curto(cru.responsavelId),
    responsavelNome: curto(cru.responsavelNome),
    sla,
    exigeFotos: cru.exigeFotos === true,
    exigeAceite: cru.exigeAceite === true,
    recorrenciaDias: numero(cru.recorrenciaDias),
    inicioPrevisto: curto(cru.inicioPrevisto),
    fimPrevisto: curto(cru.fimPrevisto),
    iniciadaEm: ouNulo(cru.iniciadaEm),
    executadaEm: ouNulo(cru.executadaEm),
    concluidaEm: ouNulo(cru.concluidaEm),
    esperaMs: Math.max(0, numero(cru.esperaMs) ?? 0),
    pausa: lerDecisao(cru.pausa),
    situacao: umDe(cru.situacao, Object.keys(SITUACOES) as SituacaoDaOrdem[], 'aberta'),
    ativa: cru.ativa !== false,
    aceite: lerAceite(cru.aceite),
    recusa: lerDecisao(cru.recusa),
    cancelamento: lerDecisao(cru.cancelamento),
    proximaOsId: ouNulo(cru.proximaOsId),
    evidencias: comId(cru.evidencias, foto => ({
      id: curto(foto.id),
      url: curto(foto.url),
      momento: curto(foto.momento),
      legenda: curto(foto.legenda),
      em: curto(foto.em),
      por: curto(foto.por),
    })),
    ciencia: comoLista(cru.ciencia),
    historico: comoLista(cru.historico).map(comoMapa).map(lerFato),
    ...(cru.criadoEm && { criadoEm: cru.criadoEm }),
    ...(cru.atualizadoEm && { atualizadoEm: cru.atualizadoEm }),
  }
}
