/*
 * Defines how the S-2200 is prepared, and what follows its acceptance or exclusion. Preparing
 * always builds the entrada afresh from the ficha, then places it in the chain of an admission
 * that already exists, if there is one.
 */
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import { aoExcluirAAdmissao } from '../../pessoas/contratacao/servidor/contratacaoCancelada'
import type { EntradaDaAdmissao } from '../entradaDaAdmissao'
import { montarS2200 } from '../montarS2200'
import { rascunhoDaAdmissao } from './cadastroDaPessoa'
import { comOVinculoDaAdmissao, esquecerAMatricula, guardarAMatricula } from './identidadeNoGoverno'
import { fatoDoEvento, fichaDaReferencia, lerVinculo } from './vinculo'

export default tipoDeEvento<EntradaDaAdmissao>({
  montar: montarS2200,
  aoAceitar: guardarAMatricula,
  async aoExcluir(admissao, mesa, exclusao) {
    await esquecerAMatricula(admissao, mesa)
    await aoExcluirAAdmissao(admissao, mesa, exclusao)
  },
  async preparar({ empresa, ambiente, referencia, anterior }, mesa) {
    const ficha = await fichaDaReferencia(mesa, referencia)
    const { admissoes, eventos } = await lerVinculo(mesa, ficha, empresa.id, ambiente)
    const doDia = await rascunhoDaAdmissao(mesa, ficha, empresa)
    const rascunho = { ...doDia, entrada: comOVinculoDaAdmissao(doDia.entrada, ficha, anterior, eventos) }
    // An open admission is preferred to the first of the list. Its fato must be kept because the
    // one in rascunhoDaPessoa includes the matrícula: correcting 1001 to 1002 would turn ana_1001
    // into ana_1002, a second chain.
    const existente = admissoes.find(estaEmAberto) ?? admissoes[0]
    // Corrigir a matrícula não admite a pessoa outra vez: a corrente é a que já existe.
    return existente
      ? { ...rascunho, fato: fatoDoEvento(existente), dependeDe: existente.dependeDe, origem: existente.origem }
      : rascunho
  },
})
