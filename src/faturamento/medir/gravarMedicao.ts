/*
 * Creates, saves, closes and reopens a measurement, and sends it to be attested by the client.
 * What a person edits is narrowed to the same five fields before it is stored or compared, so both
 * sides of a comparison have the same shape. Closing compares the stored record with what the
 * person checked before it writes the frozen values. Reopening erases those values, and is refused
 * once an invoice exists. Counting shifts, listing absences and sending the e-mail are left to
 * server functions.
 */
import { apagarCampo } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { iguais } from '@nuvem/comum/consulta'
import { copiarQuandoChegar } from '@/data/aparelho/copiar'
import type { Mes } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem, updateItem } from '@/data/gravacao/itens'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { trocar } from '@/data/gravacao/mudancasDaEdicao'
import { refazerSeMudou } from '@/data/gravacao/refazerSeMudou'
import { lerComValores } from '@/data/leituras/umaVez'
import { hexadecimalAoAcaso } from '@/data/texto/aoAcaso'
import { enderecoNoSite } from '@/data/texto/site'
import type { Posto } from '@/escalas/tipos'
import type { Fatura } from '../tipos'
import { caminhoDoAtesto } from './atesto/caminhoDoAtesto'
import { IMR_PADRAO } from './coberturaDosPostos'
import { ondeHouveGente } from './montarMedicao'
import type { Medicao } from './tipos'

const apurarTurnos = noServidor<typeof import('./servidor/apurarTurnosDaMedicao.funcao')>('apurarTurnosDaMedicao')
const faltasDaMedicao = noServidor<typeof import('./servidor/faltasDaMedicao.funcao')>('faltasDaMedicao')
const emailAtesto = noServidor<typeof import('./servidor/emailAtesto.funcao')>('emailAtesto')

/**
 * Only the contract, the month and the post ids go to the server; counts and prices still being
 * typed in the editor are not sent.
 */
const oQueSeMede = ({ contratoId, competencia, postos }: Medicao) => ({
  contratoId,
  competencia,
  postoIds: postos.map(({ postoId }) => postoId),
})

export const apurarNoServidor = (medicao: Medicao) => apurarTurnos(oQueSeMede(medicao))
export const lerFaltasDaMedicao = async (medicao: Medicao) => (await faltasDaMedicao(oQueSeMede(medicao))).faltas

/** Destes postos, já fechados, os que ainda tiveram gente no mês. */
export async function comGenteNoMes(postos: readonly Posto[], mes: Mes): Promise<ReadonlySet<string>> {
  const ids = postos.map(({ id }) => id)
  // With no posts there is nothing to ask the database for, and the answer is an empty set.
  return ids.length ? ondeHouveGente(await lerComValores('postos_movimentos', 'postoId', ids), mes) : new Set()
}

export type Apuracao = Awaited<ReturnType<typeof apurarNoServidor>>

type MedicaoEmEdicao = Pick<Medicao, 'competencia' | 'postos' | 'montadaCom' | 'indicadores' | 'imr'>

/**
 * The defaults make a record stored without lists or IMR equal to an edited one that has them
 * empty or standard; otherwise closing would take the gap for somebody else's change. montadaCom
 * is left out when absent, not written as undefined.
 */
const soOQueSeEdita = ({
  competencia,
  postos = [],
  montadaCom,
  indicadores = [],
  imr = IMR_PADRAO,
}: MedicaoEmEdicao) => ({
  competencia,
  postos,
  ...(montadaCom && { montadaCom }),
  indicadores,
  imr,
})

export function criarMedicao(medicao: Omit<Medicao, 'id'>): Promise<string> {
  const { contratoId, clienteId, clienteNome, status } = medicao
  // Only these fields are stored, so an attestation, frozen values or an invoice id carried by the
  // argument do not reach the new record.
  return addItem('medicoes', { contratoId, clienteId, clienteNome, status, ...soOQueSeEdita(medicao) })
}

/** `aoAbrir` é a medição como o editor a recebeu. Responde o id. */
export async function gravarMedicao(medicao: Medicao, aoAbrir: MedicaoEmEdicao): Promise<string> {
  // An empty id means the measurement was never stored, and aoAbrir is then not used.
  if (!medicao.id) return criarMedicao(medicao)
  await gravarEdicao('medicoes', medicao.id, soOQueSeEdita(aoAbrir), soOQueSeEdita(medicao))
  return medicao.id
}

/** Congela os números que a pessoa conferiu, e só esses: com outros guardados, os valores não seriam os deles. */
export const fecharMedicao = (id: string, conferida: MedicaoEmEdicao, fechamento: object): Promise<void> =>
  refazerSeMudou(async () => {
    // The read sits inside the callback, so each run compares against what is stored at that
    // moment.
    const guardada = (await lerDocumentoAtual('medicoes', id)) as Medicao | null
    const editada = soOQueSeEdita(conferida)
    if (guardada && !iguais(soOQueSeEdita(guardada), editada))
      throw new Error(
        'Outra pessoa mudou esta medição enquanto você a conferia. Abra de novo, confira os números e feche.',
      )
    const { postos, indicadores } = editada
    const seAindaForem = guardada && {
      postos: trocar(guardada.postos, postos),
      indicadores: trocar(guardada.indicadores, indicadores),
    }
    // The order of the spreads matters: the lists wrapped by trocar replace the plain ones, and
    // the closing fields come last so that their status and values win. If nothing was stored,
    // spreading null adds nothing.
    await updateItem('medicoes', id, { ...editada, ...seAindaForem, ...fechamento })
  })

/** Volta a apurar-se: os números congelados e a fatura que se preparou já não valem. */
export async function reabrirMedicao({ id, faturaGeradaId }: Medicao): Promise<void> {
  // The invoice is read only to put its number in the message; the refusal comes whether or not it
  // is found.
  if (faturaGeradaId) {
    const fatura = (await lerDocumentoAtual('faturas', faturaGeradaId)) as Fatura | null
    throw new Error(`Cancele antes a fatura ${fatura?.numero ?? 'desta medição'}.`)
  }
  await updateItem('medicoes', id, { status: 'Aberta', valores: apagarCampo(), faturaPronta: apagarCampo() })
}

/** `salvar` grava antes o que se editou. Chama-se no toque, que é quando o navegador deixa copiar. */
export async function enviarParaAtesto(
  orgId: string,
  medicaoId: string,
  salvar: () => Promise<unknown>,
): Promise<{ aviso: string; saiu: boolean }> {
  const token = hexadecimalAoAcaso(20)
  const link = enderecoNoSite(caminhoDoAtesto(orgId, medicaoId, token))
  async function guardar(): Promise<string> {
    await salvar()
    await updateItem('medicoes', medicaoId, { 'atesto.token': token, 'atesto.enviadoEm': agoraEmISO() })
    return link
  }
  // The promise is handed over, not the finished link, so that the copy is asked for before any
  // await. Waiting for guardar first would take the request out of the tap.
  const copiou = await copiarQuandoChegar(guardar())
  try {
    const { para } = await emailAtesto({ medicaoId })
    const doLink = copiou ? 'O link também está copiado.' : `O link é ${link}`
    if (para) return { aviso: `Atesto enviado por e-mail para ${para}. ${doLink}`, saiu: true }
    // With nobody to e-mail, a copied link counts as sent. In the catch below saiu is false even
    // when the link was copied, because the e-mail failed.
    return { aviso: copiou ? 'Link do atesto copiado.' : `Mande ao fiscal o link do atesto: ${link}`, saiu: copiou }
  } catch (erro) {
    const motivo = (erro as Error).message || 'não saiu'
    const oQueFazer = copiou ? 'Link copiado — mande ao fiscal.' : `Mande ao fiscal o link do atesto: ${link}`
    return { aviso: `${oQueFazer} (E-mail automático: ${motivo})`, saiu: false }
  }
}
