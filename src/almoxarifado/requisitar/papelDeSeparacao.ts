/*
 * Turns a request into the data of a printable picking list: heading fields, columns, rows and
 * signature lines. It reads its arguments and returns a plain object, leaving the drawing to
 * whoever receives it. faltaEntregar both chooses the rows and gives their quantity, so the two
 * cannot disagree.
 */
import { PARA_MARCAR, type PapelDeLista } from '../contar/papelDeLista'
import { dataDoAlmox, dataHoraDoAlmox, quantidadeComUnidade } from '../itens/textosDoItem'
import { nomeDoAlmoxarifado } from '../saldos/locais'
import { faltaEntregar } from '../saldos/requisicao'
import { rotuloDoMotivo } from '../saldos/vocabulario'
import type { ItemDoAlmoxarifado, LocalDoAlmoxarifado, RequisicaoDoAlmoxarifado } from '../tiposDoMaterial'

interface ParaOPapel {
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>
  locais: readonly LocalDoAlmoxarifado[]
}

/** O que se tira da prateleira: antes da aprovação, tudo o que se pediu; depois, só o que falta entregar. */
export function papelDeSeparacao(
  requisicao: RequisicaoDoAlmoxarifado,
  { itensPorId, locais }: ParaOPapel,
): PapelDeLista {
  const { numero, destino, motivo, quando, precisaEm, prioridade, observacao, localId } = requisicao
  const local = nomeDoAlmoxarifado(localId, locais)
  // The post goes in brackets after the name only when the recipient is a person, as in "Ana
  // (Portaria)".
  const posto = destino.tipo === 'pessoa' && destino.postoNome ? ` (${destino.postoNome})` : ''
  // Each row is positional and must follow the order of colunas; the fifth cell is the quantity to
  // pick. With 7 approved and 4 delivered the row asks for 3, and a line with nothing left to
  // deliver gets no row. An item gone from the map keeps its row with an empty code, because name
  // and unit come from the request line.
  return {
    titulo: 'Lista de separação',
    identificacao: numero,
    nomeDoArquivo: `separacao-${numero}`,
    dados: [
      { rotulo: 'Almoxarifado', valor: local },
      { rotulo: 'Para', valor: destino.nome ? destino.nome + posto : '—' },
      { rotulo: 'Motivo', valor: rotuloDoMotivo('saida', motivo) },
      { rotulo: 'Pedido em', valor: dataHoraDoAlmox(quando) },
      { rotulo: 'Precisa em', valor: dataDoAlmox(precisaEm) },
      { rotulo: 'Prioridade', valor: prioridade === 'urgente' ? 'Urgente' : 'Normal' },
    ],
    colunas: [
      { titulo: 'Item' },
      { titulo: 'Código' },
      { titulo: 'Local' },
      { titulo: 'Tamanho' },
      { titulo: 'Separar', direita: true },
      { titulo: 'Conferido', largura: '64px' },
    ],
    linhas: requisicao.linhas
      .filter(linha => faltaEntregar(linha) > 0)
      .map(linha => [
        linha.nome ?? '',
        itensPorId.get(linha.itemId)?.codigo ?? '',
        local,
        linha.tamanho || '—',
        quantidadeComUnidade(faltaEntregar(linha), linha.unidade),
        PARA_MARCAR,
      ]),
    observacao: observacao ? `Observação do pedido: ${observacao}` : '',
    rubricas: ['Separado por', 'Conferido por', 'Recebido por'],
  }
}
