import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { faturaEmAberto } from '@/data/empresa/faturas'
import { abrirMesaDoServidor, gravarComData, type Mesa } from '@/data/servidor/mesa'
import { faturaContestada } from '../../fatura/faturaContestada'
import { comoLista } from '../../fatura/leitura'
import { comARetencaoDoVencimento } from '../../servidor/comARetencaoDoVencimento'
import type { Fatura } from '../../tipos'
import type { Medicao } from '../tipos'
import { quemAtesta, vencimentoPeloAtesto } from '../vencimentoPeloAtesto'

/** O que o cliente recusou antes desta fatura abateu-se na medição, ou resolveu-se nesta ou na que ela substitui. */
async function jaTeveResposta({ t, raiz }: Mesa, { atesto, faturasCanceladas }: Medicao, fatura: Fatura) {
  const { divergencia, divergenciaEm = '', recusadoCentavos } = atesto!
  if (recusadoCentavos && fatura.valorCentavos < recusadoCentavos) return true
  const canceladas = await Promise.all(comoLista(faturasCanceladas).map(id => t.ler<Fatura>(`${raiz}/faturas/${id}`)))
  return [fatura, ...canceladas].some(
    uma => uma?.contestacao?.motivo === divergencia && (uma?.contestacao?.resolvidaEm ?? '') > divergenciaEm,
  )
}

/** A fatura ouve o que o cliente respondeu à medição dela. */
export default gatilho<Medicao>({
  colecao: 'medicoes',
  quando: ({ antes, depois }) => {
    if (!antes || !depois?.faturaGeradaId) return false
    const mudou = (campo: 'atestadoEm' | 'divergenciaEm') => depois.atesto?.[campo] !== antes.atesto?.[campo]
    // O cliente pode ter respondido antes de haver fatura, ou enquanto ela estava na lixeira.
    const faturaNova = depois.faturaGeradaId !== antes.faturaGeradaId
    if (depois.atesto?.atestadoEm) return faturaNova || mudou('atestadoEm')
    return !!depois.atesto?.divergencia && (faturaNova || mudou('divergenciaEm'))
  },
  async executar({ ambiente, antes, depois }, { banco }) {
    const { faturaGeradaId, atesto: { atestadoEm, divergencia = '', divergenciaEm } = {} } = depois!
    const por = quemAtesta(depois!)
    await banco.transacao(async t => {
      const mesa = abrirMesaDoServidor(t, ambiente)
      const fatura = await t.ler<Fatura>(`${mesa.raiz}/faturas/${faturaGeradaId}`)
      if (!fatura || !faturaEmAberto(fatura)) return
      const contestada = faturaContestada(fatura) && fatura.contestacao
      async function mudar(campos: Partial<Fatura>) {
        if (!Object.keys(campos).length) return
        const depois = await comARetencaoDoVencimento(mesa, { ...fatura!, ...campos })
        gravarComData(mesa, 'faturas', fatura!, depois)
      }
      if (atestadoEm) {
        const resolvida = { resolvidaEm: agoraEmISO(), resolvidaPor: por }
        const daMedicao = contestada && contestada.motivo === divergencia
        await mudar({
          ...vencimentoPeloAtesto(fatura, depois!),
          ...(daMedicao && { contestacao: { ...contestada, ...resolvida } }),
        })
        return
      }
      // Pode repetir as mesmas palavras, se a resposta não lhe serviu.
      const ditaAgora = divergenciaEm !== antes?.atesto?.divergenciaEm
      // O que a casa anotou por outro motivo fica como está.
      if (contestada && !(ditaAgora && contestada.motivo === antes?.atesto?.divergencia)) return
      if (ditaAgora || !(await jaTeveResposta(mesa, depois!, fatura)))
        await mudar({ contestacao: { em: hoje(), por, motivo: divergencia, valorCentavos: null } })
    })
  },
})
