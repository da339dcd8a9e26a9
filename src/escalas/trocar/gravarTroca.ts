/*
 * Launches and undoes a swap, keeping the swap record, the adjusted days of both lotações and the
 * audit trail in one transaction. Both operations read the documents again inside it and repeat
 * the checks there, because the screen's data may have aged. The rules and the day calculations
 * come from troca and validarTroca; here they are applied to fresh data and written.
 */
import { bancoDeDados, horaDoServidor } from '@nuvem/cliente/banco'
import type { Transacao } from '@nuvem/cliente/transacao'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { hoje } from '@/data/calendario/fuso'
import { docDoAmbiente, novoDocumento } from '@/data/leituras/referencias'
import { transacaoMedida } from '@/data/leituras/transacao'
import { justificativaValida } from '@/data/texto/justificativa'
import { contarNaGravacao } from '@/data/trilha/registrar'
import { lerMotivoParaNaoVoltar } from '../conferir/voltarAoDia'
import { carimboNaLotacao, type OpcoesDoCarimbo } from '../lotar/carimbo'
import type { DiaAjustado, Lotacao, TrocaDeEscala } from '../tipos'
import { autoriaDeAgora } from './autoria'
import { motivoCurto } from './rotulos'
import {
  ajustesDaTroca,
  diasComATroca,
  diasSemATroca,
  motivoParaNaoDesfazerTroca,
  type PedidoDeTroca,
  registroDaTroca,
} from './troca'
import { motivoParaNaoTrocar, type ValidacaoDaTroca } from './validarTroca'

export const TROCAS = 'escalas_trocas'

/**
 * The reason and the rules it covers; a warning whose rule is not listed in regras still blocks
 * the swap.
 */
export interface LiberacaoDaTroca {
  motivo: string
  regras: string[]
}

/**
 * Reads through the transaction, not from the screen's data. The document's own id overrides any
 * id field stored in it, and a missing document gives null.
 */
async function reler<T extends { id: string }>(t: Transacao, colecao: string, id: string): Promise<T | null> {
  const lido = await t.get(docDoAmbiente(colecao, id))
  return lido.exists() ? ({ ...lido.data(), id } as T) : null
}

/**
 * Replaces the whole diasAjustados list, so the caller must pass the complete list and not just
 * the days that change.
 */
function mudarOsDias(t: Transacao, lotacao: Lotacao, diasAjustados: DiaAjustado[], porque: OpcoesDoCarimbo): void {
  const alteracaoDaEscala = carimboNaLotacao(lotacao, porque)
  t.update(docDoAmbiente('escalas', lotacao.id), { diasAjustados, alteracaoDaEscala, atualizadoEm: horaDoServidor() })
}

/** As lotações são relidas na transação: os dias que outra pessoa trocou neste meio-tempo ficam como estão. */
export async function gravarTroca(
  pedido: PedidoDeTroca,
  { podeGravar, impede, avisos }: ValidacaoDaTroca,
  liberacao: LiberacaoDaTroca | null,
): Promise<string> {
  recusarSe(!podeGravar && (impede[0]?.texto ?? 'A troca não pode ser gravada.'))
  // Every warning needs a release that names its rule and has a valid justification. With warnings
  // X and Y and a release for X only, Y stops the write; with no release, the first warning does.
  const presa = avisos.find(({ regra }) => !liberacao?.regras.includes(regra) || !justificativaValida(liberacao.motivo))
  recusarSe(presa?.texto)
  const autor = autoriaDeAgora('lançar a troca')
  // Created outside the transaction, so the id stays the same if the callback has to run again,
  // and it can be returned at the end.
  const ref = novoDocumento(TROCAS)
  await transacaoMedida(bancoDeDados, async t => {
    const [a, b] = await Promise.all([pedido.a, pedido.b].map(({ id }) => reler<Lotacao>(t, 'escalas', id)))
    if (!a || !b) throw recusa('Uma das duas lotações não existe mais.')
    // The name comes from the request and replaces whatever the lotação read again carries, so the
    // record and the reasons show the person as named there.
    const comNome = (relida: Lotacao, { funcionarioNome }: Lotacao) => ({ ...relida, funcionarioNome })
    const atual = { ...pedido, a: comNome(a, pedido.a), b: comNome(b, pedido.b) }
    // The validation received was made on the screen's data; this repeats the check with the
    // lotações as they are now and with today's date.
    recusarSe(motivoParaNaoTrocar(atual, hoje()))
    const liberadaPor = liberacao && { ...autor, motivo: liberacao.motivo.trim(), regras: liberacao.regras }
    const registro = { ...registroDaTroca(atual, autor), liberadaPor }
    const com = (nome: string | null) => ({ motivo: `Troca com ${nome ?? 'colega'}: ${registro.motivo}` })
    // Each lotação is stamped with the other person's name. The days are worked out from atual, so
    // adjustments saved since the screen loaded are kept.
    mudarOsDias(t, a, diasComATroca(atual, 'a'), com(registro.bNome))
    mudarOsDias(t, b, diasComATroca(atual, 'b'), com(registro.aNome))
    t.set(ref, { ...registro, criadoEm: horaDoServidor() })
    contarNaGravacao(t, { acao: 'criacao', colecao: TROCAS, docId: ref.id, antes: null, depois: registro })
    for (const lado of ['a', 'b'] as const) {
      // A lotação that was never adjusted enters the audit entry with an empty list, so before and
      // after compare the same field.
      const antes = { ...atual[lado], diasAjustados: atual[lado].diasAjustados ?? [] }
      contarNaGravacao(t, {
        acao: 'alteracao',
        colecao: 'escalas',
        docId: antes.id,
        antes,
        depois: { diasAjustados: diasComATroca(atual, lado) },
      })
    }
  })
  return ref.id
}

export async function desfazerTroca(troca: TrocaDeEscala, motivoEscrito: string): Promise<void> {
  const autor = autoriaDeAgora('desfazer a troca')
  recusarSe(motivoCurto(motivoEscrito) && 'Escreva o motivo de desfazer — fica no registro.')
  const motivo = motivoEscrito.trim()
  await transacaoMedida(bancoDeDados, async t => {
    const [relida, a, b] = await Promise.all([
      reler<TrocaDeEscala>(t, TROCAS, troca.id),
      reler<Lotacao>(t, 'escalas', troca.aEscalaId),
      reler<Lotacao>(t, 'escalas', troca.bEscalaId),
    ])
    // Checks the state of the swap as it is now, so one undone meanwhile by someone else is judged
    // by its new state. The a! and b! below rely on a missing lotação being refused here.
    recusarSe(motivoParaNaoDesfazerTroca(relida ?? troca, a, b, hoje()))
    // Both sides are checked before the first write. Each is judged on its adjustments without the
    // swap, and only for the days this swap had changed on that side.
    for (const [lado, lotacao] of [['a', a!] as const, ['b', b!] as const]) {
      const depois = { ...lotacao, diasAjustados: diasSemATroca(troca, lado, lotacao) }
      const dias = ajustesDaTroca(troca, lado).map(({ data }) => data)
      recusarSe(await lerMotivoParaNaoVoltar(lotacao, depois, dias))
    }
    const porque = { motivo: `Troca desfeita: ${motivo}`, desfazer: true }
    mudarOsDias(t, a!, diasSemATroca(troca, 'a', a!), porque)
    mudarOsDias(t, b!, diasSemATroca(troca, 'b', b!), porque)
    // Uses the same instant for desfeitaPor.em and atualizadoEm, while the lotações take the
    // server's time.
    const desfeita = { estado: 'desfeita', desfeitaPor: { ...autor, motivo }, atualizadoEm: autor.em }
    t.update(docDoAmbiente(TROCAS, troca.id), desfeita)
    contarNaGravacao(t, {
      acao: 'alteracao',
      colecao: TROCAS,
      docId: troca.id,
      antes: troca,
      depois: { estado: 'desfeita', motivoDeDesfazer: motivo },
    })
  })
}
