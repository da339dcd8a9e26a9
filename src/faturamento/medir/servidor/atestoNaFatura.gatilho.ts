import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { faturaEmAberto } from '@/data/empresa/faturas'
import { abrirMesaDoServidor, gravarComData } from '@/data/servidor/mesa'
import { vencimentoAoEmitir } from '../../contratos/vencimentoDoContrato'
import { ROTULOS_DOS_CAMPOS, textoDoCampoAlterado } from '../../fatura/correcaoDaFatura'
import { comoLista } from '../../fatura/leitura'
import { faturaContestada } from '../../fatura/situacaoDaFatura'
import { comARetencaoDoVencimento } from '../../servidor/comARetencaoDoVencimento'
import type { Fatura } from '../../tipos'
import type { Medicao } from '../tipos'

/** O prazo que se contava do atesto já tem de onde partir. Quem escreveu o vencimento, ou juntou a fatura a outras, decidiu-o. */
function comOVencimento(fatura: Fatura, atesto: string, por: string): Partial<Fatura> {
  if (!fatura.vencimentoPor?.estimado || fatura.agrupamento) return {}
  const vencimento = vencimentoAoEmitir(fatura, fatura.dataEmissao ?? hoje(), { atesto })
  const [de, para] = [fatura, vencimento].map(um => textoDoCampoAlterado('dataVencimento', um.dataVencimento))
  if (de === para) return vencimento
  const mudancas = [{ campo: ROTULOS_DOS_CAMPOS.dataVencimento, de: de!, para: para! }]
  const correcao = { em: agoraEmISO(), por, motivo: 'O cliente atestou a medição.', mudancas }
  return { ...vencimento, correcoes: [...comoLista(fatura.correcoes), correcao] }
}

/** A fatura ouve o que o cliente respondeu à medição dela. */
export default gatilho<Medicao>({
  colecao: 'medicoes',
  quando: ({ antes, depois }) => {
    if (!antes || !depois?.faturaGeradaId) return false
    const mudou = (campo: 'atestadoEm' | 'divergencia') => depois.atesto?.[campo] !== antes.atesto?.[campo]
    // A fatura que volta da lixeira pode ter lá estado quando o cliente atestou.
    if (depois.atesto?.atestadoEm) return mudou('atestadoEm') || depois.faturaGeradaId !== antes.faturaGeradaId
    return !!depois.atesto?.divergencia && mudou('divergencia')
  },
  async executar({ ambiente, antes, depois }, { banco }) {
    const { faturaGeradaId, clienteNome, atesto: { atestadoEm, divergencia = '' } = {} } = depois!
    const por = clienteNome || 'Cliente'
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
          ...comOVencimento(fatura, atestadoEm, por),
          ...(daMedicao && { contestacao: { ...contestada, ...resolvida } }),
        })
        // O que a casa anotou por outro motivo fica como está.
      } else if (!contestada || contestada.motivo === antes?.atesto?.divergencia)
        await mudar({ contestacao: { em: hoje(), por, motivo: divergencia, valorCentavos: null } })
    })
  },
})
