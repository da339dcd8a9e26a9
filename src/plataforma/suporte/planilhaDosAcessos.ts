import type { LinhaDeCsv } from '@/data/csv/csv'
import {
  MOTIVO_NAO_INFORMADO,
  numeroDaVisita,
  ondeFoi,
  type RegistroLidoDoSuporte,
  rotuloDaGravacao,
  textoDaDuracao,
  type VisitaDoSuporte,
} from './visitas'

const VAZIA = {
  Visita: '',
  Cliente: '',
  Quem: '',
  'E-mail': '',
  Evento: '',
  'Data e hora': '',
  Motivo: '',
  Detalhe: '',
  Onde: '',
  Resumo: '',
  Campo: '',
  Antes: '',
  Depois: '',
}
const SEM_MUDANCAS = [{ campo: '', antes: '', depois: '' }]

function linhasDaGravacao(registro: RegistroLidoDoSuporte, dataHora: (instante: string) => string): LinhaDeCsv[] {
  const comum = {
    Evento: rotuloDaGravacao(registro.acao),
    'Data e hora': dataHora(registro.quando || registro.criadoEm || ''),
    Onde: ondeFoi(registro),
    Resumo: registro.resumo ?? '',
  }
  const mudancas = registro.mudancas.length ? registro.mudancas : SEM_MUDANCAS
  return mudancas.map(({ campo, antes, depois }) => ({ ...comum, Campo: campo, Antes: antes, Depois: depois }))
}

function linhasDoFim({ entrada, saida, minutos }: VisitaDoSuporte, dataHora: (i: string) => string): LinhaDeCsv[] {
  if (!saida) return entrada ? [{ Evento: 'Saída não registrada' }] : []
  const duracao = textoDaDuracao(minutos)
  return [{ Evento: 'Saída', 'Data e hora': dataHora(saida), Detalhe: duracao && `duração: ${duracao}` }]
}

/** Uma linha por campo mudado; as visitas vêm da mais nova para a mais antiga. */
export const linhasDaPlanilhaDoSuporte = (
  visitas: readonly VisitaDoSuporte[],
  nomeDoCliente: (orgId: string) => string,
  dataHora: (instante: string) => string,
): LinhaDeCsv[] =>
  visitas.flatMap((visita, posicao) => {
    const { orgId, quemNome, quemEmail, entrada, motivo, detalhe, alteracoes } = visita
    const daVisita = {
      Visita: numeroDaVisita(visitas.length, posicao),
      Cliente: nomeDoCliente(orgId),
      Quem: quemNome,
      'E-mail': quemEmail,
    }
    const daEntrada = entrada && {
      Evento: 'Entrada',
      'Data e hora': dataHora(entrada),
      Motivo: motivo ?? MOTIVO_NAO_INFORMADO,
      Detalhe: detalhe ?? '',
    }
    return [
      ...(daEntrada ? [daEntrada] : []),
      ...alteracoes.flatMap(registro => linhasDaGravacao(registro, dataHora)),
      ...linhasDoFim(visita, dataHora),
    ].map(linha => ({ ...VAZIA, ...daVisita, ...linha }))
  })
