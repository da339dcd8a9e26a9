import { CAMPO_ID } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario, ValeTransporteDaFicha } from '@/cadastro/tipos'
import { distanciaEmMetros } from '@/data/mapa/posicao'
import { gravarAosPoucos } from '@/data/servidor/gravarAosPoucos'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { temCerca } from '../transporte/ficha/rotaDoVale'
import { registrosDe } from '../transporte/valeTransporte'

/** Para o outro lado da rua, a condução é a mesma. */
const OUTRO_LUGAR_M = 500

function foiParaLonge(antes: Posto, depois: Posto): boolean {
  const [era, ficou] = [antes, depois].map(posto => (temCerca(posto) ? posto.geo! : null))
  return !!era && !!ficou && distanciaEmMetros(era, ficou) > OUTRO_LUGAR_M
}

/** O posto que se mudou pede outra rota a quem lá trabalha: a guardada ainda leva ao lugar de antes. */
export default gatilho<Posto>({
  colecao: 'postos',
  quando: ({ antes, depois }) => !!antes && !!depois && foiParaLonge(antes, depois),
  async executar({ ambiente, id, antes, depois }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const lotacoes = await banco.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['postoId', '==', id]] })
    const ids = [...new Set(lotacoes.filter(lotacaoEmVigor).map(({ funcionarioId }) => funcionarioId))].filter(Boolean)
    if (!ids.length) return
    const equipe = await banco.buscar<Funcionario>(`${raiz}/funcionarios`, { filtros: [[CAMPO_ID, 'in', ids]] })
    const nomes = [antes!.nome, depois!.nome]
    const levaAoDeAntes = ({ rotaResumo, rotaDestino, trechos }: ValeTransporteDaFicha) =>
      // A que se escreveu à mão não diz aonde leva: é a do posto em que se está.
      rotaResumo ? nomes.includes(rotaDestino ?? '') : registrosDe(trechos).length > 0
    const porTracar = equipe.filter(
      ({ valeTransporte: vale }) => !!vale && !vale.rotaDesatualizada && levaAoDeAntes(vale),
    )
    await gravarAosPoucos(banco, porTracar, (lote, pessoa) =>
      lote.atualizar(`${raiz}/funcionarios/${pessoa.id}`, { 'valeTransporte.rotaDesatualizada': true }),
    )
  },
})
