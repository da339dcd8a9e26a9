/*
 * Lets an Admin run one sector's round on demand and get its result back. The call is checked
 * against the caller's own organisation and the sector's switch, then handed to rodarNaVez, which
 * runs the round, returns a recent result or gives null when the sector is busy.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { temPapel } from '@/sessao/permissoes/ator'
import { IDS_DOS_SETORES, tituloDoSetor } from '../setores'
import { lerAjustes, type ResultadoDaRodada } from './rodada'
import { rodarNaVez } from './vezDoSetor'

const SERVE_POR_MS = 5 * 60_000

/** O setor, olhado já. Quem pede de novo logo a seguir recebe a resposta de há pouco. */
export default funcao({
  entrada: z.object({ orgId: z.string(), setor: z.enum(IDS_DOS_SETORES) }),
  quem: ator => temPapel(ator, 'Admin'),
  porPessoa: 60,
  async executar({ orgId, setor }, contexto): Promise<ResultadoDaRodada> {
    if (orgId !== contexto.ator.orgId) throw new ErroDaNuvem('permission-denied', 'Este setor é de outro ambiente.')
    if (!(await lerAjustes(contexto, orgId)).ajusteDe(setor).ligado)
      throw recusa(`O Gestor está desligado no setor ${tituloDoSetor(setor)}. Ligue-o, salve e peça de novo.`)
    // No agendadaEm goes in, so a round already made today does not block this one: null here
    // means another is in progress.
    const feita = await rodarNaVez(contexto, orgId, setor, { servePorMs: SERVE_POR_MS })
    if (!feita) throw recusa('O Gestor já está olhando este setor. Espere um minuto.')
    return feita
  },
})
