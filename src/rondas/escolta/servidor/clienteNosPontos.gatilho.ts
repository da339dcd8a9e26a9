import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Escolta } from '../tipos'
import { dizerQuePassou, pontosPorDizer } from './dizerQuePassou'

const cumpridos = (escolta: Escolta | null): readonly string[] => escolta?.pontosCumpridos ?? []

/** Diz a quem acompanha que a escolta passou por um ponto de controle. */
export default gatilho<Escolta>({
  colecao: 'escoltas',
  quando: ({ antes, depois }) =>
    depois?.avisarClienteNosPontos === true && cumpridos(depois).length > cumpridos(antes).length,
  async executar({ ambiente, id, antes, depois, autor }, meios) {
    const jaDitos = new Set(cumpridos(antes))
    // O telefone que esteve sem sinal conta-o com a carga já entregue.
    const atrasada = depois?.status !== 'em_rota' && ({ atrasada: true } as const)
    const passagem = { ambiente, escolta: { ...depois!, id }, causadaPor: autor?.uid, ...atrasada }
    for (const pontoId of cumpridos(depois).filter(ponto => !jaDitos.has(ponto)))
      if (!(await dizerQuePassou(meios, { ...passagem, pontoId })))
        await meios.banco.gravar(`${pontosPorDizer(ambiente)}/${id}__${pontoId}`, {
          escoltaId: id,
          pontoId,
          em: new Date(),
        })
  },
})
