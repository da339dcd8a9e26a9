/*
 * Works out what undoing a batch would do, without writing it. Each item of the batch ends in one
 * of two lists: `restaurar`, with the patch that takes the assignment back, or `ficam`, with the
 * reason it stays. The way there is the fields to return (`volta`), then the history compared with
 * the one the batch left, then three refusals in order, of which the first to speak wins. Only the
 * fields the batch changed are returned, so edits made since to other fields survive.
 */
import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { pluralizar } from '@/data/texto/basico'
import { jornadaNaData, jornadasAnterioresValidas, registrarJornadaAnterior } from '../jornada/jornadaPorData'
import { jaEstaNoPosto, lotacaoEmVigor } from '../jornada/lotacao'
import type {
  CamposDoLote,
  ItemDoLote,
  Jornada,
  JornadaAnterior,
  Lotacao,
  LoteDeEscala,
  MudancaDePosto,
} from '../tipos'
import type { Cadastros } from './cadastros'
import { camposEm, camposQueDiferem, ROTULOS_DOS_CAMPOS, recortarCampos, valorNoResumo } from './camposDoLote'
import { bloqueiosDaVolta, dividiaASemana, jornadaMudou, type Liberar } from './conferirLotacao'
import { passadoAoDesfazer } from './passadoHerdado'

export interface PlanoDeDesfazer {
  /**
   * Filled only when the batch as a whole can't be undone, and then both lists are empty.
   */
  erro: string | null
  restaurar: {
    escalaId: string
    funcionarioNome: string
    patch: CamposDoLote & Pick<Lotacao, 'jornadasAnteriores' | 'diasAjustados'>
    /** A data do lote, para que os dias de antes e de depois dela fiquem como se ele não tivesse existido. */
    valeDesde: ValeDesde
    /** As que a saída tirou, e voltam com ela. */
    mudancasDePosto?: readonly MudancaDePosto[]
  }[]
  ficam: { funcionarioNome: string; motivo: string }[]
}

interface HistoricoDoLote {
  deAntes: JornadaAnterior[]
  deAgora: JornadaAnterior[]
  /** A lotação como estava antes do lote. */
  original: Lotacao
  /** O lote ainda está onde se pôs: o que veio depois dele não mudou dias de antes da data dele. */
  intacto: boolean
}

/**
 * Rebuilds the history the batch must have left and compares it with today's, entry by entry at
 * the same index. Extra entries at the end of today's list don't break `intacto`; a different last
 * day or jornada in an earlier one does.
 */
function historicoDoLote(atual: Lotacao, item: ItemDoLote, volta: CamposDoLote, aPartirDe?: Dia): HistoricoDoLote {
  const deAntes = item.jornadasAnteriores ?? []
  const deAgora = jornadasAnterioresValidas(atual.jornadasAnteriores)
  // The order of the spreads matters: `jornadaDepois` puts back the jornada as the batch left it,
  // and `volta` then covers the fields the batch had changed. Swapped, the batch's own values
  // would remain in `original`.
  const original: Lotacao = { ...atual, ...item.jornadaDepois, ...volta, jornadasAnteriores: deAntes }
  const comOLote = (aPartirDe && registrarJornadaAnterior(original, aPartirDe)) || deAntes
  const intacto = comOLote.every((anterior, i) => {
    const agora = deAgora[i]
    return agora?.ate === anterior.ate && !jornadaMudou(anterior as Jornada, agora as Jornada)
  })
  return { deAntes, deAgora, original, intacto }
}

/**
 * Um lote com data antiga antecipa a mudança que estava marcada para depois dela. Com outra por cima nesses dias, já não se
 * sabe o que é de qual.
 */
function porQueOHistoricoNaoVolta(
  atual: Lotacao,
  { jornadaDepois }: ItemDoLote,
  { deAntes, deAgora, intacto }: HistoricoDoLote,
  aPartirDe?: Dia,
): string | null {
  const ultimoDeAntes = deAntes.at(-1)?.ate
  // A clash needs the earlier history to reach the batch's date or beyond. With a batch from day 5
  // and history up to day 10, the change due on day 11 had been brought forward; with history up
  // to day 4 there is nothing to check.
  if (!intacto || !aPartirDe || !ultimoDeAntes || ultimoDeAntes < aPartirDe) return null
  const seguinte = deAgora.find(({ ate }) => ate >= aPartirDe)
  const mudou = jornadaDepois && jornadaMudou((seguinte ?? atual) as Jornada, jornadaDepois)
  // Even with the same jornada, an entry that ends before `ultimoDeAntes` shows another change
  // inside the stretch: if it ends on day 7, between days 5 and 10, something new began on day 8.
  if (!mudou && (!seguinte || seguinte.ate >= ultimoDeAntes)) return null
  return `mudou de novo depois do lote, que tinha antecipado a mudança de ${diaBr(somarDias(ultimoDeAntes, 1))} — desfaça antes a mais nova, ou acerte a escala à mão`
}

/** O histórico de antes do lote, mais o que alguém mudou depois dele, já sem a mudança do lote. */
function historicoSemOLote(
  atual: Lotacao,
  { depois }: ItemDoLote,
  volta: CamposDoLote,
  { deAntes, deAgora, original, intacto }: HistoricoDoLote,
): JornadaAnterior[] {
  const { postoId: _, status: __, ...jornadaDeVolta } = volta
  const semOLote = (anterior: JornadaAnterior): JornadaAnterior => {
    if (!jornadaMudou(jornadaNaData(original, anterior.ate), anterior as Jornada)) return anterior
    // O campo que outra mudança já tinha trocado nesses dias fica como ela o deixou.
    const trocados = camposQueDiferem(anterior as CamposDoLote, depois)
    // If the batch moved the start from 08:00 to 09:00, an entry with 09:00 goes back to 08:00,
    // but one with 10:00 keeps it, since it differs from `depois`.
    const campos = camposEm(jornadaDeVolta).filter(campo => !trocados.includes(campo))
    return { ...anterior, ...recortarCampos(jornadaDeVolta, campos) }
  }
  // Without the batch's entries in their places, `deAntes` can't be put back whole, so today's
  // entries are kept and corrected one by one.
  if (!intacto) return deAgora.map(semOLote)
  const ultimoDeAntes = deAntes.at(-1)?.ate ?? ''
  const posteriores = deAgora.filter(({ ate }) => ate > ultimoDeAntes).map(semOLote)
  const difere = (anterior: JornadaAnterior) => jornadaMudou(anterior as Jornada, { ...atual, ...volta })
  // Entries at the end equal to the jornada that returns add nothing and are cut. If of three
  // later ones only the second differs, the index is 1 and `slice(0, 2)` keeps two; if none
  // differs, -1 + 1 keeps none.
  return [...deAntes, ...posteriores.slice(0, posteriores.findLastIndex(difere) + 1)]
}

function porQueNaoVolta(
  volta: Lotacao,
  mudam: CamposDoLote,
  cadastros: Cadastros,
  hoje: Dia,
  liberar?: Liberar,
): string | null {
  const daPessoa = cadastros.lotacoesDe(volta.funcionarioId)
  // Asked only when the undo reopens the assignment; another one in force stops it unless
  // `dividiaASemana` accepts the pair.
  const outra =
    mudam.status === 'Ativo' && daPessoa.find(l => l.id !== volta.id && lotacaoEmVigor(l) && !dividiaASemana(volta, l))
  if (outra)
    return `já tem outra lotação ativa (${valorNoResumo('postoId', outra.postoId, cadastros.nomeDoPosto)}) — reabrir deixaria em dois postos`
  // An assignment that stays closed takes up no post, so the checks below don't apply to it.
  if (!lotacaoEmVigor(volta)) return null
  if (mudam.postoId && jaEstaNoPosto(volta, daPessoa)) return 'já tem outra lotação ativa no posto a que voltaria'
  const pessoa = cadastros.pessoaDe(volta.funcionarioId)
  if (pessoa && !estaAtivaEm(pessoa, hoje))
    return 'saiu da empresa depois do lote — não volta ao posto (encerre a lotação)'
  const posto = cadastros.postoDe(volta.postoId)
  // Quem é da reserva técnica nunca teve posto.
  if (volta.postoId && !postoAtivo(posto))
    return `o posto ${posto?.nome ? `"${posto.nome}" ` : ''}foi desativado depois do lote — voltar poria a pessoa num posto fechado`
  const bloqueios = bloqueiosDaVolta(volta, cadastros, hoje, liberar)
  return bloqueios.length ? `a régua da lei barra voltar: ${bloqueios.join(' · ')}` : null
}

function oQueMudouDepois(atual: Lotacao, { depois }: ItemDoLote, { nomeDoPosto }: Cadastros): string | null {
  if (!camposEm(depois).length) return 'registro do lote sem o que voltar'
  // The message names just the first field that differs, but one is enough to leave the whole
  // assignment as it is.
  const [campo] = camposQueDiferem(atual, depois)
  if (!campo) return null
  return `mudou depois do lote (${ROTULOS_DOS_CAMPOS[campo]} agora: ${valorNoResumo(campo, atual[campo], nomeDoPosto)}) — fica como está`
}

export function planoDeDesfazerLote(
  lote: LoteDeEscala | null | undefined,
  cadastros: Cadastros,
  hoje: Dia,
  liberar?: Liberar,
): PlanoDeDesfazer {
  const plano: PlanoDeDesfazer = { erro: null, restaurar: [], ficam: [] }
  if (!lote) return { ...plano, erro: 'Lote não encontrado.' }
  if (lote.desfeitoEm) return { ...plano, erro: 'Este lote já foi desfeito.' }
  if (!lote.itens?.length) return { ...plano, erro: 'Este lote não tem nada para desfazer.' }
  const atuais = mapaPorId(cadastros.escalas)
  for (const item of lote.itens) {
    const funcionarioNome = item.funcionarioNome || 'colaborador'
    const atual = atuais.get(item.escalaId)
    if (!atual) {
      plano.ficam.push({ funcionarioNome, motivo: 'a lotação foi apagada depois do lote' })
      continue
    }
    const volta = recortarCampos(item.antes, camposEm(item.depois))
    const historico = historicoDoLote(atual, item, volta, lote.aPartirDe)
    // The order counts: the later checks run only once the current fields are known to still hold
    // what the batch wrote.
    const motivo =
      oQueMudouDepois(atual, item, cadastros) ??
      porQueOHistoricoNaoVolta(atual, item, historico, lote.aPartirDe) ??
      porQueNaoVolta({ ...atual, ...volta }, volta, cadastros, hoje, liberar)
    // Stays undefined when the item saved no history, and the patch then leaves it out. On a
    // reopening, what `passadoAoDesfazer` returns is spread after it and prevails.
    const jornadasAnteriores = item.jornadasAnteriores && historicoSemOLote(atual, item, volta, historico)
    if (motivo) plano.ficam.push({ funcionarioNome, motivo })
    else
      plano.restaurar.push({
        escalaId: atual.id,
        funcionarioNome,
        patch: {
          ...volta,
          ...(jornadasAnteriores && { jornadasAnteriores }),
          ...(volta.status === 'Ativo' && passadoAoDesfazer(atual, lote.em, cadastros.escalas, hoje)),
        },
        // Quem só com o lote ganhou um posto não fica com dia nenhum nele.
        valeDesde: volta.postoId === '' ? SEMPRE : (lote.aPartirDe ?? diaNoFuso(lote.em)),
        ...(item.mudancasDePosto && { mudancasDePosto: item.mudancasDePosto }),
      })
  }
  return plano
}

export const resumoDoDesfazer = ({ restaurar, ficam }: PlanoDeDesfazer): string =>
  pluralizar(restaurar.length, 'lotação voltou ao que era', 'lotações voltaram ao que eram') +
  (ficam.length ? `; ${pluralizar(ficam.length, 'ficou como está', 'ficaram como estão')}` : '')
