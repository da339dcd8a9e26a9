import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import type { Dia } from '@/data/calendario/dias'
import type { CadastrosDaEmissao } from '../emitir/cadastrosDaEmissao'
import type { ModeloDeDocumento } from '../modelo'
import { camposQueFaltam } from './preencher'
import { type Valores, valoresDosCadastros } from './valoresDosCadastros'

interface DaEmissao {
  /** A que se escolheu na janela, ou a do modelo. */
  empresaId: string | null
  emissor: string
  hojeISO: Dia
  /** Valem por cima do que está nos cadastros. */
  respostas: Valores
}

export interface ValoresDoAlvo {
  valores: Valores
  empresaId: string | null
  faltam: string[]
}

/** O que se sabe de um dos escolhidos: o registro dele e os que se ligam a ele. */
export function valoresDoAlvo(
  modelo: ModeloDeDocumento,
  alvoId: string | null,
  cadastros: CadastrosDaEmissao,
  { empresaId: escolhida, emissor, hojeISO, respostas }: DaEmissao,
): ValoresDoAlvo {
  const { alvo } = modelo
  const id = alvoId ?? ''
  const colaborador = alvo === 'colaborador' ? cadastros.colaborador.get(id) : undefined
  const contrato = alvo === 'contrato' ? cadastros.contrato.get(id) : undefined
  const posto = cadastros.posto.get(
    alvo === 'posto' ? id : ((colaborador && cadastros.lotacoes.get(colaborador.id)?.postoId) ?? ''),
  )
  const cliente = cadastros.cliente.get(alvo === 'cliente' ? id : (contrato?.clienteId ?? posto?.clienteId ?? ''))
  // Só diz de que empresa é o posto: os campos de contrato ficam por preencher.
  const doPosto = alvo === 'posto' ? cadastros.contrato.get(posto?.contratoId ?? '') : undefined
  const unica = cadastros.empresas.length === 1 ? cadastros.empresas[0]!.id : null
  const daPessoa = colaborador && empresaNoDia(colaborador, hojeISO)
  const empresaId = escolhida || daPessoa || contrato?.empresaId || doPosto?.empresaId || unica
  const valores = {
    ...valoresDosCadastros({
      empresa: cadastros.empresa.get(empresaId ?? ''),
      colaborador,
      cliente,
      posto,
      contrato,
      postosDoContrato: (contrato && cadastros.postosDoContrato.get(contrato.id)) ?? [],
      emissor,
      hojeISO,
    }),
    ...respostas,
  }
  return { valores, empresaId, faltam: camposQueFaltam(modelo, valores) }
}
