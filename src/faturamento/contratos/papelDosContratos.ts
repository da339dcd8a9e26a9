/*
 * Turns contract readings into the HTML of a printable list. Each column draws its cell from the
 * finished reading, so the paper shows the health and pendencies already worked out by
 * lerContratos and decides nothing itself. papelDosContratos then wraps the table with title,
 * count and footer.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { dinheiroDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { type ColunaDeRegistros, comApoio, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { pluralizar } from '@/data/texto/basico'
import { textoDoEfetivo } from './efetivoDoContrato'
import { type LeituraDoContrato, SAUDES } from './leituraDosContratos'

/**
 * The reading carries just the client's id, so the caller must add the name.
 */
export type LinhaDoContrato = LeituraDoContrato & { cliente: string }

/**
 * Cells return markup, not text, which is why the contract number is escaped here.
 */
const COLUNAS: ColunaDeRegistros<LinhaDoContrato>[] = [
  { cabecalho: 'Contrato', largura: '13%', celula: ({ contrato }) => escaparHtml(contrato.numero) },
  { cabecalho: 'Cliente e objeto', celula: ({ cliente, contrato }) => comApoio(cliente, contrato.descricao) },
  { cabecalho: 'Vigência', largura: '15%', celula: ({ contrato }) => diaBr(contrato.vigenciaFim) || 'sem prazo' },
  {
    cabecalho: 'Equipe',
    largura: '9%',
    alinhamento: 'centro',
    // A dash stands for a team that was not read, so it is not taken for a team of nobody.
    celula: ({ efetivo, equipeLida }) =>
      `<div style="text-align:center">${equipeLida ? textoDoEfetivo(efetivo) : '—'}</div>`,
  },
  {
    cabecalho: 'Mensal',
    largura: '13%',
    alinhamento: 'direita',
    celula: ({ contrato }) => dinheiroDoPapel(contrato.valorMensalCentavos ?? 0),
  },
  {
    cabecalho: 'Situação',
    largura: '17%',
    // Shows the first pendency, the same one the health is judged by. A closed contract with a
    // mild pendency prints 'Encerrado' with that title beside it.
    celula: ({ saude, pendencias }) => comApoio(SAUDES[saude].rotulo, pendencias[0]?.titulo),
  },
]

/**
 * Without por, the footer gives the date alone. It is escaped after being put together, so the
 * name in it is covered too.
 */
export const papelDosContratos = (
  linhas: readonly LinhaDoContrato[],
  marca: MarcaDoPapel,
  hoje: Dia,
  por?: string,
): string =>
  montarPapel({
    relatorio: 'lista-contratos',
    marca,
    titulo: 'Contratos',
    tituloJanela: 'Contratos',
    identificacao: pluralizar(linhas.length, 'contrato', 'contratos'),
    corpo: tabelaDeRegistros(COLUNAS, linhas, 'Nenhum contrato nesta lista.'),
    rodape: escaparHtml(`Emitido em ${diaBr(hoje)}${por ? ` por ${por}` : ''}.`),
  })
