import { serveDeId } from '@nuvem/comum/caminhos'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { passarAFichaQueFicou } from '@/cadastro/servidor/passarAFichaQueFicou'
import { textoDoTermo } from '../../comprovar/textoDoTermo'
import type { AnexoDoBem, ConfigDoPatrimonio, EventoDoAtivo } from '../../tipos'
import { assinou } from '../fichaDerivada'
import { refazerFicha } from './refazerFicha'

export default gatilho<EventoDoAtivo | AnexoDoBem>({
  colecao: ['ativos_eventos', 'patrimonio_anexos'],
  quando: ({ antes, depois }) => antes?.tipo !== depois?.tipo,
  async executar({ ambiente, id, antes, depois }, { banco }) {
    const ativoId = (depois ?? antes)?.ativoId
    // O da empresa pode mudar, e quem assinou não declarou outra coisa.
    if (depois?.tipo === 'entrega' && assinou(depois) && !depois.termoTexto) {
      const config = await banco.ler<Partial<ConfigDoPatrimonio>>(`orgs/${ambiente}/config/patrimonio`)
      await banco.atualizar(`orgs/${ambiente}/ativos_eventos/${id}`, { termoTexto: textoDoTermo(config?.termoTexto) })
    }
    // O que esperou pela rede ainda diz a ficha que entretanto se juntou a outra.
    if (!antes && depois && 'destino' in depois)
      for (const lugar of [depois.origem, depois.destino])
        if (lugar?.tipo === 'pessoa' && serveDeId(lugar.id))
          await passarAFichaQueFicou(banco, ambiente, 'ativos_eventos', id, lugar.id)
    if (ativoId) await refazerFicha(banco, ambiente, ativoId)
  },
})
