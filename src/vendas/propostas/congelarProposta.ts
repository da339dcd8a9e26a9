import type { ModeloDeApresentacao } from '../apresentacao/resolverApresentacao'
import { resolverApresentacao } from '../apresentacao/resolverApresentacao'
import { BLOCOS_DE_TEXTO } from './blocos'
import type { PrecoDaProposta } from './precoDaProposta'
import { SO_DO_SERVIDOR_NA_PROPOSTA } from './regrasDeGravacao'
import type { DadosDoDocumento, MarcaDaProposta, PapelEnviado, Proposta } from './tipos'

/** Em bytes: o que uma proposta pode levar. */
export const TAMANHO_MAXIMO = 850_000

/** Sem o que o envio troca: com o papel antigo dentro, uma proposta grande só sairia uma vez. */
function semOQueOEnvioTroca(proposta: Proposta): object {
  const trocados: ReadonlySet<string> = new Set(SO_DO_SERVIDOR_NA_PROPOSTA)
  return Object.fromEntries(Object.entries(proposta).filter(([campo]) => !trocados.has(campo)))
}

/** A frase que recusa uma proposta que não caberia no banco com o papel novo, ou nada. */
export function recusaPeloTamanho(proposta: Proposta, papelEnviado: PapelEnviado): string | null {
  const guardada = { ...semOQueOEnvioTroca(proposta), papelEnviado }
  const bytes = new TextEncoder().encode(JSON.stringify(guardada)).length
  return bytes > TAMANHO_MAXIMO
    ? `A proposta ficou grande demais para enviar (${Math.round(bytes / 1024)} KB — o limite é ~850 KB). Encurte os textos mais longos na Central de Propostas ou nesta proposta.`
    : null
}

interface Envio {
  proposta: Proposta
  dados: DadosDoDocumento
  preco: PrecoDaProposta
  marca: MarcaDaProposta
  modelos: readonly ModeloDeApresentacao[]
  em: string
}

/**
 * O que o cliente vai ler, e de onde o contrato sai. Vai inteiro: o que mudar depois no preço, nos textos, nos modelos ou
 * na própria proposta não chega a ele.
 */
export function congelarProposta({ proposta, dados, preco, marca, modelos, em }: Envio): PapelEnviado {
  const { apresentacao, modeloApresentacaoId, itens, estrutura, inicioVigencia, empresaId, clienteId } = proposta
  // Também os textos da casa: uma versão nova do sistema mudaria as condições que o cliente já aceitou.
  const daCasa = Object.fromEntries(BLOCOS_DE_TEXTO.map(({ id, padrao }) => [id, padrao]))
  const papel: PapelEnviado = {
    dados: { ...dados, textos: { ...daCasa, ...dados.textos } },
    resultado: preco.resultado,
    marca: { empresa: marca.empresa, cor: marca.cor, sublinha: marca.sublinha },
    em,
    apresentacao: resolverApresentacao({ daProposta: apresentacao, modeloId: modeloApresentacaoId, modelos }).deck,
    itens,
    estrutura: estrutura ?? [],
    inicioVigencia,
    empresaId,
    clienteId,
  }
  // Ida e volta: o que não tem valor não se guarda.
  return JSON.parse(JSON.stringify(papel)) as PapelEnviado
}
