/*
 * Computes the 13º for a short list of people, on request. The records and the legal base are read
 * once and shared by the calculation, while each person's punches for the year are loaded only
 * when their turn comes.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { umId } from '@/data/servidor/umId'
import { emFatias } from '@/data/trabalho/emFatias'
import { COLECAO_DECIMOS_FECHADOS, PESSOAS_POR_APURACAO } from '@/folha/decimo/decimoFechado'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { conferirLimites } from '@/sessao/servidor/limites'
import { apuradorDoDecimo } from '../apuracao'
import { lerBatidasDoAno, lerRegistrosDoDecimo } from './lerDecimo'

/** Um ano de batidas não desce para a página: ela pede a conta aos poucos, e cada pessoa é lida na sua vez. */
export default funcao({
  entrada: z.object({
    ano: z.number().int().min(2000).max(2100),
    pessoas: z.array(umId).min(1).max(PESSOAS_POR_APURACAO),
  }),
  quem: ator => leColecaoInteira(COLECAO_DECIMOS_FECHADOS, ator),
  async executar({ ano, pessoas }, contexto) {
    const { banco, ator } = contexto
    await conferirLimites(contexto, { pessoa: pessoas })
    // Reading is limited to the requested people, and the limits are checked beforehand so a
    // refused call does not reach these reads.
    const registros = await lerRegistrosDoDecimo(banco, ator.orgId, ano, pessoas)
    const apurar = apuradorDoDecimo(registros, ano, hoje(), await baseDoAmbiente(banco, ator.orgId))
    return emFatias(registros.funcionarios, async ficha =>
      apurar(ficha, await lerBatidasDoAno(banco, ator.orgId, ano, ficha.id)),
    )
  },
})
