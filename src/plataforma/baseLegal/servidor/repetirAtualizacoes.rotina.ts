/*
 * Every fifteen minutes, calls `levarAtualizacoes` for the publications marked `repetindo`, one at
 * a time; a thrown error ends that run.
 */
import { rotina } from '@nuvem/servidor/funcoes/funcao'
import { PUBLICACOES, type PublicacaoNaBase } from '../tipos'
import { levarAtualizacoes } from './levarAtualizacoes'

export default rotina({
  quando: '*/15 * * * *',
  async executar(meios) {
    const filtros: [string, '==', string][] = [['atualizacoes.situacao', '==', 'repetindo']]
    for (const { id } of await meios.banco.buscar<PublicacaoNaBase>(PUBLICACOES, { filtros }))
      await levarAtualizacoes(meios, id)
  },
})
