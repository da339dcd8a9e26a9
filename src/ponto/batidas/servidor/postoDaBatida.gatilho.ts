import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, limitesDoPeriodo } from '@/data/calendario/fuso'
import type { Ponto } from '../../tipos'
import { postosDasBatidas } from '../postosDasBatidas'
import { lerEscalasDasPessoas } from './escalasDasPessoas'

/**
 * Quem digita uma batida não diz o posto dela, e podia nem o ver: é o servidor que o escreve, e outra vez se ela muda de hora. A que um
 * aparelho mandou com o posto fica como veio.
 */
export default gatilho<Ponto>({
  colecao: 'pontos',
  quando: ({ antes, depois }) =>
    !!depois?.funcionarioId &&
    !depois.desconsiderada &&
    (!depois.postoId || (!!antes && !depois.nsr && antes.data !== depois.data)),
  async executar({ ambiente, id, depois }, { banco }) {
    const { funcionarioId, data } = depois!
    const dia = diaNoFuso(data)
    if (!dia) return
    const raiz = `orgs/${ambiente}`
    const { escalaDe } = await lerEscalasDasPessoas(banco, raiz, [funcionarioId], { de: dia, ate: dia })
    const { de, ate } = limitesDoPeriodo({ de: somarDias(dia, -1), ate: somarDias(dia, 1) })
    await banco.transacao(async t => {
      const batida = await t.ler<Ponto>(`${raiz}/pontos/${id}`)
      // Apagada ou mudada entretanto, já não é desta vez.
      if (batida?.data !== data || batida.funcionarioId !== funcionarioId) return
      const emVolta = await t.buscar<Ponto>(`${raiz}/pontos`, {
        filtros: [
          ['funcionarioId', '==', funcionarioId],
          ['data', '>=', de],
          ['data', '<=', ate],
        ],
      })
      const postoId = postosDasBatidas([batida], emVolta, escalaDe(funcionarioId)).get(id)
      if (postoId && postoId !== batida.postoId) t.atualizar(`${raiz}/pontos/${id}`, { postoId })
    })
  },
})
