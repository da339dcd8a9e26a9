/*
 * Registers the S-2298 event: how its draft is prepared from the person's record and the form
 * data, how it is built, and what follows its acceptance or exclusion. Preparation reads the
 * person, finds the termination being undone, checks the data and then assembles the draft.
 * Acceptance reinstates the person, and excluding the event undoes that.
 */
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { hoje } from '@/data/calendario/fuso'
import { matriculaNoEsocial, referenciaDaPessoa } from '../../../admissao/contrato'
import { tipoDeEvento } from '../../../eventos/servidor/tipoDeEvento'
import { lerPessoa } from '../../servidor/daPessoa'
import { desligamentoDaMatricula, doAmbiente, estaACaminho, exclusoesDe } from '../../vinculo'
import { vinculoDaFicha } from '../identificacao'
import { conferirReintegracao, type EntradaDaReintegracao, montarS2298 } from '../reintegracao'
import { desfazerReintegracao, reintegrar } from './voltaAoQuadro'

/**
 * A missing, mistyped or overlong value becomes empty instead of failing the parse, so the refusal
 * comes from conferirReintegracao with a message the user can act on.
 */
const texto = z.string().max(40).catch('')
const opcional = z.string().max(40).nullable().catch(null)
const reintegracao = z.object({
  tipo: texto,
  tpReint: texto,
  nrProcJud: opcional,
  nrLeiAnistia: opcional,
  dtEfetRetorno: texto,
  dtEfeito: texto,
})

export default tipoDeEvento<EntradaDaReintegracao>({
  montar: montarS2298,
  async preparar({ empresa, ambiente, referencia: { funcionarioId = '' }, origem, anterior }, mesa) {
    const { ficha, eventos } = await lerPessoa(mesa, { empresaId: empresa.id, funcionarioId })
    const desligamento = desligamentoDaMatricula(doAmbiente(eventos, ambiente), matriculaNoEsocial(ficha))
    // The day in the earlier entry wins, so a redone event keeps the same last day and the same
    // key. With neither source the text is empty, and the check below refuses it.
    const ultimoDia = anterior?.entrada?.ultimoDia ?? desligamento?.entrada?.dtDeslig ?? ''
    const dados = reintegracao.parse(origem ?? {})
    // Today is passed here, so this is where the limit on how far ahead the return may be takes
    // effect.
    const recusa = conferirReintegracao(dados, ultimoDia, hoje())
    if (recusa) throw new RecusaDoEsocial(recusa)
    // With its exclusion in transit, the termination may cease to exist, and there would be
    // nothing to reinstate from.
    if (desligamento && exclusoesDe(eventos, desligamento.id).some(estaACaminho))
      throw new RecusaDoEsocial('A exclusão deste desligamento está a caminho do governo: espere o retorno.')
    // The cleaned fields are also kept as origem, in the shape this same parse accepts.
    return {
      fato: `${ficha.id}_${ultimoDia}`,
      entrada: { ...vinculoDaFicha(ficha, empresa.id), ...dados, ultimoDia },
      origem: dados,
      referencia: referenciaDaPessoa(ficha),
      rotulo: ficha.nome,
      competencia: dados.dtEfetRetorno.slice(0, 7),
    }
  },
  // Both handlers rely on the event having an entry; the exclusion needs just the last day from
  // it.
  aoAceitar: (evento, mesa) => reintegrar(mesa, evento, evento.entrada!),
  aoExcluir: (evento, mesa) => desfazerReintegracao(mesa, evento, evento.entrada!.ultimoDia),
})
