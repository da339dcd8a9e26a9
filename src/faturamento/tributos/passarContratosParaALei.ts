/*
 * Switches the given contracts, and optionally the environment default, from a typed
 * PIS/COFINS/CSLL rate to the one set by law. The accountant lock is checked before anything is
 * written. The updates then run in parallel, and their failures are gathered into one message for
 * the user.
 */
import { apagarCampo } from '@nuvem/cliente/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { recusaDaTrava } from '@/data/contador/recusaDaTrava'
import { travaDoContadorLigada } from '@/data/gravacao/contador'
import { updateItem } from '@/data/gravacao/itens'
import type { Contrato } from '../tipos'
import { rotuloNaReforma } from './reforma'

/** Cada um por si: o que o servidor recusa não segura os outros. */
export async function passarContratosParaALei(
  contratos: readonly Contrato[],
  tambemOPadrao: boolean,
  porUid: string,
): Promise<{ ok: boolean; texto: string }> {
  // A guarda tiraria os campos da gravação, e o resto passaria por sucesso.
  if (travaDoContadorLigada())
    return { ok: false, texto: 'A alíquota de PIS/COFINS/CSLL é do contador: solicite o ajuste a ele, em Contratos.' }
  // Dotted paths touch just these fields, so the other withholding settings remain. The typed rate
  // is deleted in the same update that turns on the legal one.
  const depois = {
    'retencoes.pccPct': apagarCampo(),
    'retencoes.seguirLei.pccPct': true,
    'retencoes.passouParaALei': { porUid, em: agoraEmISO() },
  }
  const alvos = [
    ...contratos.map(antes => ({ colecao: 'contratos', doc: antes.id, antes, rotulo: rotuloNaReforma(antes) })),
    ...(tambemOPadrao ? [{ colecao: 'config', doc: 'dp', antes: null, rotulo: 'padrão do ambiente' }] : []),
  ]
  // Each rejection is turned into a one-item list and each success into an empty one, so one
  // refused update does not reject the Promise.all.
  const respostas = await Promise.all(
    alvos.map(({ rotulo, ...alvo }) =>
      updateItem(alvo.colecao, alvo.doc, depois).then(
        () => [],
        erro => [`${rotulo}: ${recusaDaTrava(erro, { ...alvo, depois, oQue: 'gravar' })}`],
      ),
    ),
  )
  const falhas = respostas.flat()
  // Holds because a failed target adds exactly one text. With no targets at all the result is ok,
  // with a count of 0.
  const feitos = alvos.length - falhas.length
  const passaram = `${feitos} ${feitos === 1 ? 'passou' : 'passaram'} a seguir a lei`
  if (!falhas.length)
    return { ok: true, texto: `${passaram}: 4,65% nos pagamentos até 31/12/2026, CSLL 1% a partir de 01/01/2027.` }
  const naoGravaram = `${falhas.length} ${falhas.length === 1 ? 'não gravou' : 'não gravaram'}`
  return { ok: false, texto: `${passaram}; ${naoGravaram} — ${falhas.join(' | ')}` }
}
