/*
 * Turns the comparison between payroll and government figures into semicolon-separated text, with
 * the per-person part first and the company part after it.
 */
import { type ConferenciaComOGoverno, type ParteDaConferencia, ROTULOS_DOS_ITENS } from '@/cadastro/esocial/competencia'
import { celulaCsv, centavosParaCsv } from '@/data/csv/csv'

const CABECALHO = 'Parte;Pessoa;Item;Folha;Governo;Diferença;Dentro da tolerância;Causa provável'

/**
 * A part that was not compared adds no lines. semNome fills the person column for differences that
 * carry no name.
 */
function linhasDaParte(nome: string, parte: ParteDaConferencia | undefined, semNome: string): string[] {
  if (!parte) return []
  const diferencas = parte.diferencas.map(d =>
    [
      nome,
      d.nome || semNome,
      ROTULOS_DOS_ITENS[d.item] ?? d.item,
      ...[d.folhaCentavos, d.governoCentavos, d.diferencaCentavos].map(centavosParaCsv),
      d.dentroDaTolerancia ? 'sim' : 'não',
      d.causaProvavel,
    ]
      .map(celulaCsv)
      .join(';'),
  )
  // Closes each part with its count of matching items. The six trailing separators keep this line
  // at the header's eight columns.
  return [...diferencas, `${celulaCsv(nome)};${celulaCsv(`${parte.conferidos} itens bateram`)};;;;;;`]
}

export const conferenciaEmCsv = ({ trabalhador, empresa }: ConferenciaComOGoverno): string =>
  [CABECALHO, ...linhasDaParte('Por pessoa', trabalhador, '—'), ...linhasDaParte('Empresa', empresa, 'Empresa')].join(
    '\n',
  )
