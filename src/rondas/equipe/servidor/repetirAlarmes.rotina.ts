/*
 * Each minute, sounds unread alarms again by giving them a new criadoEm, until they are read or
 * reach the limit. The query only finds candidates: each is decided on a fresh read inside its own
 * transaction, so one read or replaced meanwhile is judged by its current state.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { AvisoDaEquipe } from '@/comunicacao/telefone/AlarmeDaCentral'
import { desdeQuando } from '@/comunicacao/telefone/regrasDeGravacao'
import { agoraEmISO } from '@/data/calendario/fuso'

const POR_LER: Filtro[] = [
  ['alarme', '==', true],
  ['lidoEm', '==', null],
]
const MAXIMO_DE_REPETICOES = 30
/** O que acabou de sair ainda está a tocar. */
const RECENTE_MS = 30_000

function repetir(aviso: AvisoDaEquipe | null): Partial<AvisoDaEquipe> | null {
  if (!aviso?.alarme || aviso.lidoEm || Date.now() - Date.parse(aviso.criadoEm) < RECENTE_MS) return null
  // The count holds only for the alarm whose time it carries, so a new alarm starts at 0. Both
  // times are written equal below, which lets the next run continue the count.
  const vezes = aviso.repeticao?.criadoEm === aviso.criadoEm ? aviso.repeticao.vezes : 0
  if (vezes >= MAXIMO_DE_REPETICOES) return null
  const criadoEm = agoraEmISO()
  return { criadoEm, repeticao: { criadoEm, vezes: vezes + 1, desde: desdeQuando({ ...aviso }) } }
}

/** Com outra hora, o telefone aberto anuncia o alarme de novo, e o fechado recebe outro aviso. */
export default rotinaPorAmbiente({
  quando: '* * * * *',
  ondeHaTrabalho: () => [{ colecao: 'equipe_avisos', filtros: POR_LER }],
  async executar({ ambiente }, { banco }) {
    const colecao = `orgs/${ambiente}/equipe_avisos` as const
    const porLer = await banco.buscar(colecao, { filtros: POR_LER })
    for (const { id } of porLer)
      await banco.transacao(async t => {
        const repetido = repetir(await t.ler<AvisoDaEquipe>(`${colecao}/${id}`))
        if (repetido) t.atualizar(`${colecao}/${id}`, repetido)
      })
  },
})
