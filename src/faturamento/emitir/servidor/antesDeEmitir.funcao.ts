import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Dia } from '@/data/calendario/dias'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { calendarioDoContrato, faturavelEmDaCompetencia } from '../../contratos/calendarioDeFaturamento'
import { cuidaDoFaturamento } from '../../direitos'
import { competenciaDaFatura } from '../../fatura/faturaNoTempo'
import { pagaAntesDeEmitida } from '../../fatura/situacaoDaFatura'
import { comOVencimentoDeHoje } from '../../servidor/comOVencimentoDeHoje'
import { emFrase } from '../conferirASaida'
import { PREVISTAS_POR_PERGUNTA } from '../resultadoDaEmissao'
import { lerContextoDoFaturamento } from './contextoDoFaturamento'
import { abrirMesaDaEmissao, type MesaDaEmissao } from './mesa'
import { prepararEmissao } from './prepararEmissao'

export interface AntesDeEmitir {
  faturaId: string
  /** O que a segura até alguém escrever por que pode sair assim. */
  triagem: string[]
  /** O que se mostra a quem emite e não pede razão nenhuma: o resto, a triagem o diz. */
  avisos: string[]
  dataPrevista: Dia
  dataVencimento: Dia
  jaPaga: boolean
}

async function antesDaPrevista(mesa: MesaDaEmissao, faturaId: string): Promise<AntesDeEmitir[]> {
  const preparo = await prepararEmissao(mesa, { tipo: 'prevista', faturaId })
  if ('jaEstava' in preparo) return []
  const { fatura, saida, dados, auditoria } = preparo
  const calendario = dados ? calendarioDoContrato(dados.contrato, dados.cliente) : {}
  const { dataVencimento = '' } = comOVencimentoDeHoje(fatura, mesa.hoje, mesa.contexto)
  return [
    {
      faturaId,
      triagem: auditoria.emTriagem ? auditoria.achados.map(({ texto }) => texto) : [],
      avisos: saida.filter(({ como }) => como === 'mostrada').map(({ texto }) => emFrase(texto)),
      dataPrevista: faturavelEmDaCompetencia(competenciaDaFatura(fatura), calendario).faturavelEm,
      dataVencimento,
      jaPaga: pagaAntesDeEmitida(fatura),
    },
  ]
}

/** Não grava nada. Da que não se pode emitir nada responde: di-lo a emissão. */
export default funcao({
  entrada: z.object({ faturaIds: z.array(umId).max(PREVISTAS_POR_PERGUNTA) }),
  quem: ator => cuidaDoFaturamento(ator) && atorPode(ator, 'editar'),
  async executar({ faturaIds }, { banco, ator }) {
    const contexto = await lerContextoDoFaturamento(banco, ator.orgId)
    const previstas: AntesDeEmitir[] = []
    for (const id of faturaIds)
      previstas.push(
        ...(await banco
          .transacao(async t => antesDaPrevista(await abrirMesaDaEmissao(t, ator, contexto), id))
          .catch(erro => {
            if (erro instanceof ErroDaNuvem) return []
            throw erro
          })),
      )
    return { previstas }
  },
})
