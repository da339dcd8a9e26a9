import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import { estaEmAberto } from '../../eventos/situacoes'
import { aoExcluirAAdmissao } from '../../pessoas/contratacao/servidor/contratacaoCancelada'
import type { EntradaDaAdmissao } from '../entradaDaAdmissao'
import { montarS2200 } from '../montarS2200'
import { rascunhoDaAdmissao } from './cadastroDaPessoa'
import { fatoDoEvento, fichaDaReferencia, lerVinculo } from './vinculo'

export default tipoDeEvento<EntradaDaAdmissao>({
  montar: montarS2200,
  aoExcluir: aoExcluirAAdmissao,
  async preparar({ empresa, ambiente, referencia }, mesa) {
    const ficha = await fichaDaReferencia(mesa, referencia)
    const rascunho = await rascunhoDaAdmissao(mesa, ficha, empresa)
    const { admissoes } = await lerVinculo(mesa, ficha, empresa.id, ambiente)
    const existente = admissoes.find(estaEmAberto) ?? admissoes[0]
    // Corrigir a matrícula não admite a pessoa outra vez: a corrente é a que já existe.
    return existente
      ? { ...rascunho, fato: fatoDoEvento(existente), dependeDe: existente.dependeDe, origem: existente.origem }
      : rascunho
  },
})
