/*
 * Carries out a batch action with one server call at a time and keeps the account of it.
 * `alvosDaAcaoEmLote` picks the targets first; whatever is then refused, fails or is left after a
 * stop joins the same `pulados` as those never eligible. During the run callers follow
 * `andamento`; the result is published once, at the end.
 */
import { useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import { clienteDeAssinaturas } from '../../cliente'
import type { Envelope } from '../../tipos'
import { erroDaAcao } from '../erroDaAcao'
import { type AcaoEmLote, alvosDaAcaoEmLote, comoPulado, type Pulado } from './acoesEmLote'

export interface ResultadoDoLote {
  feito: string
  pulados: Pulado[]
}

const FEITOS: Readonly<Record<AcaoEmLote, readonly [um: string, varios: string]>> = {
  lembrar: ['documento lembrado', 'documentos lembrados'],
  arquivar: ['documento arquivado', 'documentos arquivados'],
  restaurar: ['documento restaurado', 'documentos restaurados'],
}

const O_QUE_SE_FAZ: Readonly<Record<AcaoEmLote, string>> = {
  lembrar: 'lembrar quem falta',
  arquivar: 'arquivar o documento',
  restaurar: 'restaurar do arquivo',
}

/** Responde por que não se fez nada; vazio, fez-se. */
async function agirNum(acao: AcaoEmLote, { id }: Envelope, motivo: string | null): Promise<string> {
  // Read on each call and not once at module load, so the spy that the test puts on the client
  // takes effect.
  const { agir } = clienteDeAssinaturas
  // Restoring goes by the name 'desarquivar' on the server. A reminder can succeed without
  // reminding anyone; a falsy `lembrados` then becomes a reason to skip, not an error.
  if (acao === 'arquivar') await agir(id, 'arquivar', { motivo })
  else if (acao === 'restaurar') await agir(id, 'desarquivar', {})
  else if (!(await agir(id, 'lembrar', { seDevido: true })).lembrados) return 'já foi lembrado há pouco'
  return ''
}

/** Um documento de cada vez; o que se fez antes de parar fica feito, e dos outros diz-se por que não. */
export function useAcaoEmLote() {
  const { andamento, rodar, parar } = useTrabalhoLongo()
  const [resultado, setResultado] = useState<ResultadoDoLote | null>(null)

  /** `motivoDe`: o do cancelamento, para os que ainda esperam respostas. */
  async function agir(
    acao: AcaoEmLote,
    envelopes: readonly Envelope[],
    motivoDe: (envelope: Envelope) => string | null = () => null,
  ): Promise<void> {
    const { alvos, pulados } = alvosDaAcaoEmLote(acao, envelopes, Date.now())
    // Takes the previous notice away, so it does not stand beside the progress of the new batch.
    setResultado(null)
    let feitos = 0
    await rodar(async ({ sinal, aoAvancar }) => {
      for (const [i, alvo] of alvos.entries()) {
        // Goes on through the loop instead of breaking, so that each remaining document is
        // reported: stopping during the first of three gives one done and two skipped. The call
        // under way is not cut short here.
        if (sinal.aborted) {
          pulados.push(comoPulado(alvo, 'você parou antes de chegar a vez'))
          continue
        }
        // Reported before the call, so the first of three shows 0 of 3. It counts position,
        // including documents that fail.
        aoAvancar({ feitos: i, total: alvos.length })
        // The `try` is inside the loop so that one failure becomes a skipped entry and the next
        // document still gets its turn.
        try {
          const motivo = await agirNum(acao, alvo, motivoDe(alvo))
          if (motivo) pulados.push(comoPulado(alvo, motivo))
          else feitos++
        } catch (erro) {
          pulados.push(comoPulado(alvo, erroDaAcao(erro, O_QUE_SE_FAZ[acao])))
        }
      }
    })
    // Comes after `rodar` has finished, when `feitos` and `pulados` no longer change.
    setResultado({ feito: `${quantidadeComNome(feitos, ...FEITOS[acao])}.`, pulados })
  }

  return { andamento, parar, resultado, esquecerResultado: () => setResultado(null), agir }
}
