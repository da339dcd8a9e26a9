/*
 * Applies one change to many assignments as a batch, or undoes a batch, with a single write that
 * also carries the batch's own record in `LOTES`. Both directions take the plan the user has just
 * checked, re-read the assignments through `reler`, compute the plan again and write only if it
 * still matches. `naLotacao` builds the write for each assignment, and a shared stamp ties these
 * writes to the batch. The planning itself comes from `planoDoLote` and `planoDeDesfazerLote`. A
 * refusal or a failed write comes back as `recusa`, so callers must test that field rather than
 * rely on an exception.
 */
import type { ValeDesde } from '@nuvem/comum/anteriores'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { gravarEmLote } from '@/data/gravacao/lote'
import { trocar } from '@/data/gravacao/mudancasDaEdicao'
import { novoDocumento } from '@/data/leituras/referencias'
import { lerComValores } from '@/data/leituras/umaVez'
import { motivoDoErro } from '@/sessao/erros/frases'
import { historicoDaJornada } from '../jornada/jornadaPorData'
import { valeDesdeNoPosto } from '../jornada/lotacoesVividas'
import type { AlteracaoDaEscala, CamposDoLote, Lotacao, LoteDeEscala } from '../tipos'
import { type Cadastros, montarCadastros } from './cadastros'
import { autorDaEscala, carimboDaEscala, carimboNaLotacao } from './carimbo'
import type { Liberar } from './conferirLotacao'
import { anunciarLotacoes, escritasDosPostos } from './gravarLotacao'
import { diaEmQueSai } from './mudancaEmLote'
import { type PlanoDeDesfazer, planoDeDesfazerLote, resumoDoDesfazer } from './planoDeDesfazer'
import { chaveDoPlano, montarLoteDeEscala, type PedidoDeLote, type PlanoDoLote, planoDoLote } from './planoDoLote'

export const LOTES = 'escalas_lotes'

/** Os cadastros com estas lotações como estão agora no servidor; as que sumiram saem da lista. */
async function reler(ids: ReadonlySet<string>, cadastros: Cadastros): Promise<Cadastros> {
  const relidas = mapaPorId(await lerComValores('escalas', CAMPO_ID, ids))
  // An id that was asked for but not found yields an empty array, which `flatMap` drops.
  // Assignments outside `ids` stay as the caller had them, so the drop in length counts exactly
  // the missing ones.
  return montarCadastros({
    ...cadastros,
    escalas: cadastros.escalas.flatMap(l => (ids.has(l.id) ? (relidas.get(l.id) ?? []) : l)),
  })
}

/** Se alguém mudar a lotação depois de relida, nada do lote entra. */
const naLotacao = (
  { id, alteracaoDaEscala: era }: Lotacao,
  campos: CamposDoLote,
  alteracaoDaEscala: AlteracaoDaEscala,
  valeDesde: ValeDesde | undefined,
  { nomeDoPosto }: Cadastros,
) => ({
  name: 'escalas',
  id,
  atualizar: true,
  data: {
    ...campos,
    ...(campos.postoId !== undefined && { postoNome: nomeDoPosto(campos.postoId) ?? '' }),
    alteracaoDaEscala: trocar(era, alteracaoDaEscala),
    ...(valeDesde && { valeDesde }),
  },
})

/** Sem ser gravado, o lote volta com a frase que diz por quê. */
type Desfecho<T> = ({ recusa?: undefined } & T) | { recusa: string }

export async function aplicarLote(
  pedido: PedidoDeLote,
  conferido: PlanoDoLote,
  motivo: string,
): Promise<Desfecho<{ lote: LoteDeEscala }>> {
  const autor = autorDaEscala()
  if (!autor) return { recusa: 'Sem login identificado — entre de novo para gravar o lote.' }
  try {
    const cadastros = await reler(pedido.ids, pedido.cadastros)
    // If 12 assignments went in and 10 came back, this is 2 and the batch is refused, even if the
    // plans' keys would still agree.
    const apagadas = pedido.cadastros.escalas.length - cadastros.escalas.length
    const plano = planoDoLote({ ...pedido, cadastros })
    if (apagadas || chaveDoPlano(plano) !== chaveDoPlano(conferido)) {
      const oQueHouve = apagadas ? `${apagadas} lotação(ões) foram apagadas` : 'alguém mexeu numa das lotações'
      return {
        recusa: `Nada foi gravado: ${oQueHouve} enquanto você conferia. A prévia abaixo já é a de agora — confira e aplique de novo.`,
      }
    }
    // The id is taken before writing because the batch record and the stamp on every assignment
    // must carry the same one.
    const { id } = novoDocumento(LOTES)
    const encerradaEm = diaEmQueSai(pedido.mudanca)
    const lote = montarLoteDeEscala(plano, pedido.mudanca, { motivo, autor, em: agoraEmISO() }, cadastros.nomeDoPosto)
    const carimbo = carimboDaEscala({ loteId: id, motivo: lote.motivo, encerradaEm })
    const atuais = mapaPorId(cadastros.escalas)
    await gravarEmLote([
      { name: LOTES, id, data: lote, criar: true, semLog: true },
      ...plano.itens.map(({ escalaId, depois }) => {
        // The plan was computed from these same `cadastros`, which is what the `!` relies on.
        // Building the map from `pedido.cadastros` would bring back the stale assignments, and
        // `naLotacao` would compare against an old stamp.
        const atual = atuais.get(escalaId)!
        const historico = historicoDaJornada(atual, depois, lote.aPartirDe ?? '')
        // For a change that takes people out, the day they leave wins over the batch's start day.
        const valeDesde = valeDesdeNoPosto(atual, depois.postoId, encerradaEm ?? lote.aPartirDe, pedido.hoje)
        return naLotacao(atual, { ...depois, ...historico }, carimbo, valeDesde, cadastros)
      }),
    ])
    // Announced only after the write resolves, so listeners do not react to a batch that was
    // rejected.
    anunciarLotacoes(plano.itens.map(({ escalaId, depois }) => ({ escalaId, dados: depois })))
    // The stored data has no `id` of its own, so it is added here for the caller.
    return { lote: { ...lote, id } }
  } catch (erro) {
    return { recusa: `Nada foi gravado: ${motivoDoErro(erro)}. Tente de novo.` }
  }
}

interface PedidoDeDesfazer {
  lote: LoteDeEscala | null | undefined
  cadastros: Cadastros
  hoje: Dia
  liberar?: Liberar
}

export async function desfazerLote(
  pedido: PedidoDeDesfazer,
  conferido: PlanoDeDesfazer,
): Promise<Desfecho<{ resumo: string }>> {
  const { lote, hoje, liberar } = pedido
  if (!lote) return { recusa: 'Não achei o lote na lista — reabra a tela e tente de novo.' }
  try {
    // The ids come from the batch's own items, not from the screen. A deleted assignment is not a
    // refusal by itself here, unlike in `aplicarLote`: it only counts if it alters the plan.
    const cadastros = await reler(new Set(lote.itens.map(({ escalaId }) => escalaId)), pedido.cadastros)
    const plano = planoDeDesfazerLote(lote, cadastros, hoje, liberar)
    // Comparing as text makes the order of keys and items matter, so `conferido` has to be a plan
    // built by `planoDeDesfazerLote`, untouched since.
    if (JSON.stringify(plano) !== JSON.stringify(conferido))
      return { recusa: 'Algo mudou desde a conferência — a lista foi atualizada. Confira e confirme de novo.' }
    const porque = { loteId: lote.id, motivo: 'desfeito o lote', desfazer: true }
    const carimbo = carimboDaEscala(porque)
    const atuais = mapaPorId(cadastros.escalas)
    const resumo = resumoDoDesfazer(plano)
    // The moment and author come from the shared stamp, so the batch record and the restored
    // assignments tell the same story.
    const desfeito = {
      desfeitoEm: carimbo.em,
      desfeitoPor: carimbo.porNome,
      desfeitoPorUid: carimbo.porUid,
      desfeitoResumo: resumo,
    }
    await gravarEmLote([
      ...plano.restaurar.flatMap(({ escalaId, patch, valeDesde, mudancasDePosto = [] }) => {
        // O servidor só o reconhece como desfazer deste lote pela mesma hora.
        const atual = atuais.get(escalaId)!
        // The stamp is worked out on the assignment as it will be once restored, hence the patch
        // merged in first; then its own time is replaced by the batch's.
        const nela = { ...carimboNaLotacao({ ...atual, ...patch }, porque), em: carimbo.em }
        // The first change of post travels with the patch, and each later one needs its own write.
        // With post A from day 1 and B from day 10, the patch goes out with A and day 1, followed
        // by a second write for B. With no changes, the patch goes alone with the plan's
        // `valeDesde`.
        const [primeira, ...seguintes] = mudancasDePosto
        const campos = primeira ? { ...patch, postoId: primeira.postoId } : patch
        return [
          naLotacao(atual, campos, nela, primeira?.valeDesde ?? valeDesde, cadastros),
          ...escritasDosPostos(escalaId, seguintes),
        ]
      }),
      { name: LOTES, id: lote.id, data: desfeito, semLog: true },
    ])
    anunciarLotacoes(plano.restaurar.map(({ escalaId, patch }) => ({ escalaId, dados: patch })))
    return { resumo }
  } catch (erro) {
    return { recusa: `Nada foi desfeito: ${motivoDoErro(erro)}. Tente de novo.` }
  }
}
