/*
 * Lets the holder of a measurement's token read it, attest it or record a divergence. Each request
 * opens the measurement twice: first to check the token under the error counter, then inside the
 * transaction that decides and writes. The reply is built from the merged atesto, so it already
 * shows what was just recorded.
 */
import { timingSafeEqual } from 'node:crypto'
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { linkInvalido } from '@nuvem/servidor/links'
import { resumoDe } from '@nuvem/servidor/segredos'
import { redeDe, Tentativas } from '@nuvem/servidor/tentativas'
import { z } from 'zod'
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { contratoNoMes } from '../../contratos/contratoNoMes'
import { comoLista } from '../../fatura/leitura'
import type { Contrato } from '../../tipos'
import { MAXIMO_DA_DIVERGENCIA, MINIMO_DA_DIVERGENCIA, TOKEN_DO_ATESTO } from '../atesto/caminhoDoAtesto'
import { coberturaDosPostos } from '../coberturaDosPostos'
import type { Medicao } from '../tipos'

const errosPorOrigem = new Tentativas(30, 10 * 60_000, 'resource-exhausted')
const respostasPorMedicao = new Tentativas(20, 60 * 60_000, 'resource-exhausted')

const entrada = z.object({
  orgId: z.string().max(300),
  medicaoId: z.string().max(300),
  token: z.string().max(300),
  acao: z.enum(['ler', 'atestar', 'divergir']),
  divergencia: z.string().trim().max(MAXIMO_DA_DIVERGENCIA).default(''),
  /** Dos números que a página mostrou. */
  fechadaEm: z.string().max(300).nullish(),
})

type Pedido = z.output<typeof entrada>

/** O token errado e a medição que não existe ouvem a mesma coisa. */
async function abrir(t: Transacao, { orgId, medicaoId, token }: Pedido): Promise<Medicao> {
  // The ids become part of a document path, where a slash would change which document is read. An
  // id that is empty or has other characters skips the read and ends in the same refusal.
  const legivel = [orgId, medicaoId].every(parte => /^[\w-]+$/.test(parte))
  const medicao = legivel ? await t.ler<Medicao>(`orgs/${orgId}/medicoes/${medicaoId}`) : null
  // timingSafeEqual throws when lengths differ, so the digests are compared, not the raw texts.
  // With no measurement the comparison still runs, against the text "undefined".
  const confere = timingSafeEqual(Buffer.from(resumoDe(token)), Buffer.from(resumoDe(String(medicao?.atesto?.token))))
  if (!medicao || !confere || !TOKEN_DO_ATESTO.test(token)) throw linkInvalido()
  return medicao
}

/**
 * Returns the fields to merge into atesto, or null when there is nothing to write. Attesting twice
 * gives null and keeps the first date, while diverging after an attestation is refused.
 */
function resposta({ status, atesto, valores }: Medicao, { acao, divergencia, fechadaEm }: Pedido) {
  if (acao === 'ler' || (acao === 'atestar' && atesto?.atestadoEm)) return null
  if (atesto?.atestadoEm) throw recusa('Esta medição já foi atestada.')
  if (acao === 'divergir') {
    if (divergencia.length < MINIMO_DA_DIVERGENCIA) throw recusa('Descreva a divergência com um pouco mais de detalhe.')
    return { divergencia, divergenciaEm: agoraEmISO(), recusadoCentavos: valores?.liquidoCentavos ?? null }
  }
  // O atesto tem de valer para números que não mudam mais.
  if (status === 'Aberta') throw recusa('Esta medição ainda está em apuração: o atesto abre quando ela for fechada.')
  // Missing and null count as equal. If the page showed one fechadaEm and the measurement now
  // holds another, the attestation is refused.
  if ((valores?.fechadaEm ?? null) !== (fechadaEm ?? null))
    throw recusa('A medição mudou desde que você a abriu. Confira de novo.')
  return { atestadoEm: agoraEmISO() }
}

/** Nada das pessoas que trabalharam, nem das retenções. */
async function paraOCliente(t: Transacao, orgId: string, medicao: Medicao) {
  const guardado = await t.ler<Contrato>(`orgs/${orgId}/contratos/${medicao.contratoId}`)
  const contrato = guardado && contratoNoMes(guardado, medicao.competencia)
  const empresa = contrato?.empresaId ? await t.ler<Empresa>(`orgs/${orgId}/empresas/${contrato.empresaId}`) : null
  return {
    competencia: medicao.competencia,
    clienteNome: medicao.clienteNome,
    contratoNumero: contrato?.numero ?? '',
    empresaNome: empresa?.nome ?? '',
    emApuracao: medicao.status === 'Aberta',
    fechadaEm: medicao.valores?.fechadaEm ?? null,
    cobertura: coberturaDosPostos(medicao),
    indicadores: comoLista(medicao.indicadores),
    atestadoEm: medicao.atesto?.atestadoEm ?? null,
    divergencia: medicao.atesto?.divergencia ?? null,
    divergenciaEm: medicao.atesto?.divergenciaEm ?? null,
  }
}

export default funcaoPublica({
  entrada,
  async executar(pedido, { banco, origem }) {
    const { orgId, medicaoId } = pedido
    await errosPorOrigem.seErrar(redeDe(origem), () => banco.transacao(t => abrir(t, pedido)))
    // Counted before the answer is judged, so a refused one counts too; reading does not.
    if (pedido.acao !== 'ler') respostasPorMedicao.contar(`${orgId}/${medicaoId}`)
    return banco.transacao(async t => {
      // Opened again so the decision rests on the state this transaction reads, not on the earlier
      // check.
      const medicao = await abrir(t, pedido)
      const dita = resposta(medicao, pedido)
      // The spread keeps the token and any earlier divergence beside the new fields.
      const atesto = { ...medicao.atesto!, ...dita }
      if (dita) t.atualizar(`orgs/${orgId}/medicoes/${medicaoId}`, { atesto, atualizadoEm: new Date() })
      return paraOCliente(t, orgId, { ...medicao, atesto })
    })
  },
})
