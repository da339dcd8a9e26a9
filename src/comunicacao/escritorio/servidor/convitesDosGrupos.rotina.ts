/*
 * Queues invitations for the groups in automatic mode, within what the day still allows. The
 * people and opt-outs are read once per run and shared by the groups, which are handled one after
 * another because each uses up part of the same allowance.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { type Meios, rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { Prestador } from '@/cadastro/prestador'
import { hoje } from '@/data/calendario/fuso'
import type { Posto } from '@/escalas/tipos'
import { quemPediuParaSair } from '../../conversas/servidor/recebeMassa'
import {
  colaboradoresParaConversa,
  type EscalaParaConversa,
  type FichaParaConversa,
  prestadoresParaConversa,
} from '../comecar/pessoasParaConversa'
import { pessoaDoPublico } from '../grupos/pessoaDoPublico'
import type { GrupoDoWhatsAppQr } from '../tipos'
import { novoConvidado } from '../waQrMotor/convidados'
import { cabemHoje, maximoPorGrupoNaRodada, type PessoaDoPublico, publicoDoGrupo } from '../waQrMotor/publico'
import { lerAjustes } from './ajustes'
import { chamar, convitesLigados, type Grupo } from './convites'
import { lerEscolhido } from './escolhidos'
import { colecaoDo, garantirGestores, lugarDe } from './lugares'

async function lerPessoas(banco: Banco, ambiente: string): Promise<PessoaDoPublico[]> {
  const ler = <T>(colecao: string) => banco.buscar<T>(`orgs/${ambiente}/${colecao}`)
  const [funcionarios, escalas, postos, prestadores] = await Promise.all([
    ler<FichaParaConversa>('funcionarios_quadro'),
    ler<EscalaParaConversa>('escalas'),
    ler<Posto>('postos'),
    ler<Prestador>('prestadores'),
  ])
  const { pessoas } = colaboradoresParaConversa(funcionarios, escalas, hoje(), postos)
  // Records already merged into another one carry juntadaEm and are left out, so the same provider
  // is not offered twice.
  const deFora = prestadoresParaConversa(prestadores.filter(({ juntadaEm }) => !juntadaEm))
  return [...pessoas, ...deFora].map(pessoaDoPublico)
}

/**
 * The people and opt-outs are the same for the whole run, while `ainda` shrinks from one group to
 * the next.
 */
interface Rodada {
  pessoas: PessoaDoPublico[]
  pediramSair: ReadonlySet<string>
  ainda: number
}

/** Chama quem nunca foi convidado para o grupo. Responde quantos foram. */
const convidarOsNovos = (
  { banco }: Meios,
  ambiente: string,
  grupoId: string,
  { pessoas, pediramSair, ainda }: Rodada,
): Promise<number> =>
  banco.transacao(async t => {
    // Read again inside the transaction, since the mode, the link or the guest list may have
    // changed after the initial search. Without a link, chamar would leave people waiting instead
    // of queueing them.
    const grupo = await t.ler<Grupo>(lugarDe(ambiente, 'wa_qr_grupos', grupoId))
    if (grupo?.modo !== 'automatico' || !grupo.link) return 0
    const { faltam } = publicoDoGrupo(pessoas, grupo, Date.now(), pediramSair)
    // The smaller limit wins: with 3 places left in the day, at most 3 are taken even if the
    // per-group maximum is higher.
    const novos = faltam.filter(({ nova }) => nova).slice(0, Math.min(ainda, maximoPorGrupoNaRodada))
    // The people are read afresh here, before chamar starts writing.
    const convidados = await Promise.all(
      novos.map(async ({ chave, pessoa }) => [chave, novoConvidado(await lerEscolhido(t, ambiente, pessoa), null)]),
    )
    if (novos.length) chamar(t, ambiente, grupo, Object.fromEntries(convidados), true)
    return novos.length
  })

/** Nos grupos que mandam o link sozinhos, de hora em hora, até o que ainda cabe no dia. */
export default rotinaPorAmbiente({
  quando: '0 8-21 * * *',
  async executar({ ambiente }, meios) {
    const { banco } = meios
    const grupos = await banco.buscar<GrupoDoWhatsAppQr>(colecaoDo(ambiente, 'wa_qr_grupos'), {
      filtros: [['modo', '==', 'automatico']],
    })
    const comLink = grupos.filter(({ link }) => link)
    if (!comLink.length || !(await convitesLigados(banco, ambiente))) return
    await garantirGestores(banco, ambiente)
    const [pessoas, pediramSair, { usoDoDia }, naFila] = await Promise.all([
      lerPessoas(banco, ambiente),
      quemPediuParaSair(banco, ambiente),
      lerAjustes(banco, ambiente),
      banco.contar(colecaoDo(ambiente, 'wa_qr_fila'), {
        filtros: [
          ['estado', '==', 'pendente'],
          ['envio', '==', 'massa'],
        ],
      }),
    ])
    // Pending mass invitations have yet to go out, so they are discounted: room for 20 with 5
    // queued leaves 15. The result may be negative, which the `<= 0` check below covers.
    let ainda = cabemHoje(usoDoDia, Date.now()) - naFila
    for (const { id } of comLink) {
      if (ainda <= 0) return
      // Must stay sequential: in parallel, each group would see the full allowance and together
      // they could exceed it.
      ainda -= await convidarOsNovos(meios, ambiente, id, { pessoas, pediramSair, ainda })
    }
  },
})
