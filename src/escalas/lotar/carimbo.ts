import { agoraEmISO } from '@/data/calendario/fuso'
import { lerAtorAtual } from '@/sessao/atual'
import { diaEmQueFoiEncerrada } from '../jornada/lotacao'
import type { AlteracaoDaEscala, Lotacao } from '../tipos'

export const SEM_IDENTIFICACAO = 'sem identificação'

/** Quem está gravando; nulo sem ninguém dentro. */
export function autorDaEscala(): { uid: string; nome: string } | null {
  const ator = lerAtorAtual()
  return ator && { uid: ator.uid, nome: ator.perfil?.nome || ator.email || SEM_IDENTIFICACAO }
}

export type OpcoesDoCarimbo = Pick<AlteracaoDaEscala, 'motivo' | 'loteId' | 'desfazer' | 'encerradaEm'>

/** O `alteracaoDaEscala` de uma gravação feita agora: é dele que o livro do posto tira quem mudou, e por quê. */
export function carimboDaEscala({ motivo, loteId, desfazer, encerradaEm }: OpcoesDoCarimbo = {}): AlteracaoDaEscala {
  const autor = autorDaEscala()
  return {
    porUid: autor?.uid ?? '',
    porNome: autor?.nome ?? SEM_IDENTIFICACAO,
    em: agoraEmISO(),
    ...(motivo && { motivo }),
    ...(loteId && { loteId }),
    ...(desfazer && { desfazer }),
    ...(encerradaEm && { encerradaEm }),
  }
}

/** O de quem mexe numa lotação sem a encerrar nem reabrir: a que já estava encerrada continua a acabar no mesmo dia. */
export const carimboNaLotacao = (lotacao: Lotacao, porque?: OpcoesDoCarimbo): AlteracaoDaEscala =>
  carimboDaEscala({ ...porque, encerradaEm: diaEmQueFoiEncerrada(lotacao) })
