/*
 * Turns a request to change many assignments into a plan that writes nothing, and then into the
 * batch record. For each chosen assignment it works out the fields that would really change, then
 * sorts it: skipped when there is nothing to do, barred when a rule forbids it, or accepted as an
 * item with the before and after. Accepted items build up in `plano.itens`, and the check of the
 * next ones reads them, so the loop order matters. An error leaves the plan without items.
 */
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { maximoDeFolgasDoPadrao, passaASobrarIntervalo, tipoDeDistribuicao } from '../jornada/escala'
import { jornadasAnterioresValidas, mudaAJornada, retratoDaJornada } from '../jornada/jornadaPorData'
import { jaEstaNoPosto, lotacaoEmVigor } from '../jornada/lotacao'
import { mudancasDePosto, postoAoSair } from '../jornada/lotacoesVividas'
import { faltaEscolherOTurno } from '../jornada/turnosDe12Horas'
import type { MesAnteriorAberto } from '../jornada/useMesAnteriorAberto'
import type { CamposDoLote, ItemDoLote, Jornada, Lotacao, LoteDeEscala } from '../tipos'
import { type Cadastros, nomeNaLotacao } from './cadastros'
import { camposQueDiferem, recortarCampos, resumoDaMudanca } from './camposDoLote'
import { SEM_IDENTIFICACAO } from './carimbo'
import { conferirPelaEscala, faltaNoPadrao, type Liberar } from './conferirLotacao'
import {
  dataDaMudanca,
  diaEmQueSai,
  type MudancaEmLote,
  tituloDoLote,
  tocaAJornada,
  validarMudancaEmLote,
} from './mudancaEmLote'
import { type PassadoReescrito, passadoDaLotacao, somarPassados } from './passado'

export interface ForaDoLote {
  escalaId: string
  funcionarioNome: string
  motivo: string
}

export interface LotacaoBarrada extends ForaDoLote {
  /** Quando é a lei que barra: as travas, e o posto em que se liberam. */
  travas?: string[]
  /**
   * Post of the assignment as it would be after the change, not the current one.
   */
  postoId?: string
}

export interface PlanoDoLote {
  erro: string | null
  itens: ItemDoLote[]
  /** Ficam de fora sem culpa. */
  pulados: ForaDoLote[]
  bloqueados: LotacaoBarrada[]
  passado: PassadoReescrito | null
}

export interface PedidoDeLote {
  ids: ReadonlySet<string>
  mudanca: MudancaEmLote
  cadastros: Cadastros
  hoje: Dia
  mesAnteriorAberto: MesAnteriorAberto['aberto']
  liberar?: Liberar
}

/** O que cabe numa gravação só, com o registro do lote. */
const MAXIMO_DO_LOTE = 900
/** O lote guarda o histórico de cada lotação, e um registro leva 1 MB: ainda cabem o motivo e quem ficou de fora. */
const MAXIMO_DE_BYTES = 850_000

/**
 * In the result, undefined leaves a field alone, while an empty text or list clears it. Clearing
 * that nobody asked for happens only when the type changes: with no `tipoJornada` in the request,
 * `tipo` equals the current one and `apagado` gives undefined.
 */
function padraoNovo(lotacao: Lotacao, mudanca: MudancaEmLote, admissao: Dia = ''): CamposDoLote {
  const { tipoJornada, diaBase, diasFolga, trocarTurma } = mudanca
  const tipo = tipoJornada ?? lotacao.tipoJornada
  const outroTipo = tipo !== lotacao.tipoJornada
  // O que a escala nova não usa não fica para trás, à espera de confundir alguém.
  const apagado = <T>(vazio: T) => (outroTipo ? vazio : undefined)
  // A cycle is counted from `diaBase`, so swapping turma moves it one day on: base day 10 becomes
  // day 11, and in a 12x36 the working days and days off trade places. An empty `diaBase` in the
  // request asks for the admission day.
  if (tipoDeDistribuicao(tipo) === 'plantao')
    return {
      tipoJornada,
      diaBase: trocarTurma ? somarDias(lotacao.diaBase ?? '', 1) : diaBase === '' ? admissao : diaBase,
      diasFolga: apagado([]),
    }
  // A type with no limit of its own for days off keeps the list it had, even when the type
  // changes, unless the request brings another.
  const temFolgasProprias = maximoDeFolgasDoPadrao(tipo) !== undefined
  return {
    tipoJornada,
    diaBase: diaBase === '' ? '' : apagado(''),
    diasFolga: diasFolga ?? (temFolgasProprias ? apagado([]) : undefined),
  }
}

function intervaloNovo(lotacao: Lotacao, { horario, intervaloMin }: MudancaEmLote): number | null | undefined {
  // An explicit interval wins, null included. With only new hours, the old interval is cleared
  // (null) when `passaASobrarIntervalo` says so, and otherwise not touched (undefined).
  if (intervaloMin !== undefined || !horario) return intervaloMin
  const comOHorario = { ...lotacao, horaEntrada: horario.entrada, horaSaida: horario.saida }
  return passaASobrarIntervalo(lotacao, comOHorario) ? null : undefined
}

/** Só os campos que mudam de fato. */
function oQueMuda(lotacao: Lotacao, mudanca: MudancaEmLote, admissao?: Dia): CamposDoLote {
  const { encerrar, horario, postoId } = mudanca
  // Closing ignores the rest of the request: only the status and what `postoAoSair` returns enter.
  const novo: CamposDoLote = encerrar
    ? { status: 'Inativo', ...postoAoSair(lotacao, diaEmQueSai(mudanca)) }
    : {
        horaEntrada: horario?.entrada,
        horaSaida: horario?.saida,
        intervaloMin: intervaloNovo(lotacao, mudanca),
        postoId,
        ...padraoNovo(lotacao, mudanca, admissao),
      }
  // With nothing different this is an empty object, which `porQuePula` takes as nothing to do.
  return recortarCampos(novo, camposQueDiferem(lotacao, novo))
}

function porQuePula(lotacao: Lotacao, mudanca: MudancaEmLote, depois: CamposDoLote): string | null {
  if (!lotacaoEmVigor(lotacao)) return 'a lotação já está encerrada'
  const tipo = mudanca.tipoJornada ?? lotacao.tipoJornada
  // Both turma refusals come before the test of `depois`, so an assignment with other changes in
  // the same request is still left out if it can't swap.
  if (mudanca.trocarTurma && tipo !== '12x36') return 'não é 12x36: não tem turma para trocar'
  if (mudanca.trocarTurma && !ehDiaIso(lotacao.diaBase)) return 'está sem dia-base: não se sabe em que turma está'
  // From here on nothing changes, and the rest only chooses the most precise explanation.
  if (Object.keys(depois).length) return null
  const ciclo = tipoDeDistribuicao(tipo) === 'plantao'
  if (ciclo && mudanca.diasFolga) return `a escala ${tipo} não folga em dias fixos da semana`
  return !ciclo && mudanca.diaBase ? 'esta escala não usa dia-base' : 'já está assim'
}

function porQueBarra(
  lotacao: Lotacao,
  depois: CamposDoLote,
  { cadastros, hoje, liberar, mudanca }: PedidoDeLote,
  itens: readonly ItemDoLote[],
): Omit<LotacaoBarrada, 'escalaId' | 'funcionarioNome'> | null {
  // Closing is accepted for someone who has already left too, and it is what the message below
  // asks for.
  if (depois.status === 'Inativo') return null
  const { funcionarioId } = lotacao
  const pessoa = cadastros.pessoaDe(funcionarioId)
  if (pessoa && !estaAtivaEm(pessoa, hoje)) return { motivo: 'já saiu da empresa — encerre a lotação' }
  const { postoId } = depois
  if (postoId && jaEstaNoPosto({ postoId }, cadastros.lotacoesDe(funcionarioId)))
    return { motivo: 'já tem lotação ativa no posto novo' }
  // `cadastros` still shows the state before the batch, so two assignments of one person, at posts
  // A and B, would both pass the test above on the way to C. The first accepted goes in and the
  // second is barred here.
  if (postoId && itens.some(item => item.funcionarioId === funcionarioId))
    return { motivo: 'outra lotação desta pessoa já vai neste lote para o posto novo' }
  if (depois.postoId && lotacao.dispositivosPermitidos?.length)
    return {
      motivo: 'só bate ponto em relógios marcados, e ficaria sem bater no posto novo — transfira abrindo a lotação',
    }
  const aPartirDe = dataDaMudanca(mudanca) ?? hoje
  // Compares with undefined, so leaving a post without gaining another also counts. If the earlier
  // post lasted until day 14 and the batch starts on day 10, 14 >= 10 bars it and the message
  // gives day 15.
  const jaMudou =
    depois.postoId !== undefined &&
    lotacao.anteriores?.findLast(({ campo, ate }) => campo === 'postoId' && ate >= aPartirDe)
  // O desfazer não saberia voltar a pô-la nos dois postos.
  if (jaMudou)
    return {
      motivo: `mudou de posto em ${diaBr(somarDias(jaMudou.ate, 1))}, depois desta data — transfira abrindo a lotação`,
    }
  const nova = { ...lotacao, ...depois }
  // The pattern is checked for gaps only when the type changes; the turno test runs in either
  // case, unless the first has already answered.
  const falta = (depois.tipoJornada && faltaNoPadrao(nova, hoje)) || faltaEscolherOTurno(nova, lotacao)
  if (falta) return { motivo: falta }
  const { bloqueios, bloqueiosDetalhados } = conferirPelaEscala(
    { antes: lotacao, depois: nova },
    cadastros,
    hoje,
    liberar,
  )
  if (!bloqueios.length) return null
  return { motivo: bloqueios.join(' · '), travas: bloqueiosDetalhados.map(({ id }) => id), postoId: nova.postoId }
}

export function planoDoLote(pedido: PedidoDeLote): PlanoDoLote {
  const { ids, mudanca, cadastros, hoje } = pedido
  const demais = `São ${ids.size} lotações — o limite de um lote é ${MAXIMO_DO_LOTE}. Divida pelo filtro (por posto ou cliente).`
  // The size limit speaks before the validation of the change, and either one ends the plan with
  // empty lists.
  const erro = ids.size > MAXIMO_DO_LOTE ? demais : validarMudancaEmLote(mudanca, cadastros.postoDe)
  const plano: PlanoDoLote = { erro, itens: [], pulados: [], bloqueados: [], passado: null }
  if (erro) return plano

  const [aPartirDe, saiEm] = [dataDaMudanca(mudanca), diaEmQueSai(mudanca)]
  const passados: PassadoReescrito[] = []
  // Goes through the register and not through `ids`, so an id that is no longer there drops out
  // without a message.
  for (const lotacao of cadastros.escalas.filter(({ id }) => ids.has(id))) {
    const quem = { escalaId: lotacao.id, funcionarioNome: nomeNaLotacao(lotacao, cadastros) ?? 'colaborador' }
    const pessoa = cadastros.pessoaDe(lotacao.funcionarioId)
    const { admissao } = pessoa ?? {}
    const depois = oQueMuda(lotacao, mudanca, admissao)
    const pulo = porQuePula(lotacao, mudanca, depois)
    // Judged only if not skipped, against the items accepted so far.
    const barrada = !pulo && porQueBarra(lotacao, depois, pedido, plano.itens)
    if (pulo) plano.pulados.push({ ...quem, motivo: pulo })
    if (barrada) plano.bloqueados.push({ ...quem, ...barrada })
    if (pulo || barrada) continue
    // `antes` covers the fields in which the assignment differs from `depois`, which is what the
    // undo puts back. The history is saved only when the jornada changes.
    plano.itens.push({
      ...quem,
      funcionarioId: lotacao.funcionarioId,
      antes: recortarCampos(lotacao, camposQueDiferem(lotacao, depois)),
      depois,
      resumo: resumoDaMudanca(lotacao, depois, cadastros.nomeDoPosto),
      ...(saiEm && depois.postoId !== undefined && { mudancasDePosto: mudancasDePosto(lotacao, saiEm) }),
      ...(mudaAJornada(lotacao, depois) && {
        jornadasAnteriores: jornadasAnterioresValidas(lotacao.jornadasAnteriores),
        jornadaDepois: retratoDaJornada({ ...lotacao, ...depois }) as Jornada,
      }),
    })
    const mesAnteriorAberto = pedido.mesAnteriorAberto(pessoa)
    // A change that doesn't touch the jornada rewrites no past and gives false here.
    const passado =
      tocaAJornada(mudanca) &&
      passadoDaLotacao({ antes: lotacao, depois, hoje, mesAnteriorAberto, aPartirDe, admissao })
    if (passado) passados.push(passado)
  }
  // Measured in UTF-8 bytes, as an accented letter takes two and the text length would fall short.
  // Only `itens` is emptied; those skipped and barred stay in the answer.
  if (new TextEncoder().encode(JSON.stringify(plano.itens)).length > MAXIMO_DE_BYTES)
    return {
      ...plano,
      itens: [],
      erro: `As ${plano.itens.length} lotações já mudaram de escala vezes demais para caberem num lote só. Divida pelo filtro (por posto ou cliente).`,
    }
  return { ...plano, passado: somarPassados(passados) }
}

/** Dois planos com a mesma chave gravam a mesma coisa. */
export const chaveDoPlano = ({ erro, itens, bloqueados, passado }: PlanoDoLote): string =>
  JSON.stringify([
    erro,
    itens.map(({ escalaId, antes, depois }) => [escalaId, antes, depois]),
    bloqueados.map(({ escalaId }) => escalaId),
    passado?.chave,
  ])

export const MAXIMO_DO_MOTIVO = 300
/**
 * Shared by skipped and barred, with the skipped first: with 390 skipped and 30 barred, only 10 of
 * the barred are recorded.
 */
const MAXIMO_FORA_DO_LOTE = 400

export function montarLoteDeEscala(
  { itens, pulados, bloqueados }: PlanoDoLote,
  mudanca: MudancaEmLote,
  { motivo, autor, em }: { motivo: string; autor: { uid: string; nome?: string | null }; em: string },
  nomeDoPosto: Cadastros['nomeDoPosto'],
): Omit<LoteDeEscala, 'id'> {
  // Without a date the field is left out of the record, and the undo falls back on the day of
  // `em`.
  const aPartirDe = dataDaMudanca(mudanca)
  return {
    tipo: mudanca.encerrar ? 'encerrar' : 'edicao',
    titulo: tituloDoLote(mudanca, nomeDoPosto),
    motivo: motivo.trim().slice(0, MAXIMO_DO_MOTIVO),
    em,
    porUid: autor.uid,
    porNome: autor.nome || SEM_IDENTIFICACAO,
    total: itens.length,
    itens,
    foraDoLote: [...pulados, ...bloqueados]
      .slice(0, MAXIMO_FORA_DO_LOTE)
      .map(({ funcionarioNome, motivo }) => ({ funcionarioNome, motivo })),
    desfeitoEm: null,
    desfeitoPor: null,
    desfeitoPorUid: null,
    desfeitoResumo: null,
    ...(aPartirDe && { aPartirDe }),
  }
}
