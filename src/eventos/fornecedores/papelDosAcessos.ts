/*
 * Builds the printable report of who came in and out for each supplier at an event. The raw
 * readings are first paired into stays by `estadas`; the stays are then grouped by company, sorted
 * by name and turned into table rows. The figures at the top come from different sources: the
 * credentials passed in, the distinct credentials among the stays, and the readings whose last one
 * was an entry. With no stays, a note takes the place of the tables.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr, diaEMes, quantidadeComNome } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { abrirPapel } from '@/data/papel/abrir'
import { densidadePelasLinhas, destaquesDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml as e } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { compararTexto } from '@/data/texto/basico'
import type { AcessoDeTerceiro, CredencialDeTerceiro, Evento } from '../tipos'
import { acessosAindaDentro, type Estada, estadas } from './acessos'

interface Pedido {
  evento: Pick<Evento, 'nome' | 'localNome' | 'data'>
  credenciais: readonly CredencialDeTerceiro[]
  acessos: readonly AcessoDeTerceiro[]
  marca: MarcaDoPapel
}

const momento = (em: string | null) => (em ? `${diaEMes(em)} ${horaDoInstante(em)}` : '—')

function tempoDaEstada({ entradaEm, saidaEm }: Estada): string {
  if (!saidaEm) return 'ainda dentro / sem saída'
  // Counts whole minutes, and an exit stamped before its entry gives zero instead of a negative
  // time. For example, 65 minutes become 1 and 5, written `1h05` because of the padding.
  const minutos = Math.max(0, Math.floor((Date.parse(saidaEm) - Date.parse(entradaEm)) / 60_000))
  return `${Math.floor(minutos / 60)}h${String(minutos % 60).padStart(2, '0')}`
}

/**
 * The order must match the cells written in `linha`. The four widths add up to 64%, which leaves
 * 36% for the name.
 */
const COLUNAS = [
  { cabecalho: 'Pessoa' },
  { cabecalho: 'Função', largura: '20%' },
  { cabecalho: 'Entrada', alinhamento: 'centro' as const, largura: '14%' },
  { cabecalho: 'Saída', alinhamento: 'centro' as const, largura: '14%' },
  { cabecalho: 'Tempo', alinhamento: 'direita' as const, largura: '16%' },
]

export function montarRelatorioDosFornecedores({ evento, credenciais, acessos, marca }: Pedido): string {
  const todas = estadas(acessos)
  // Groups by the company name carried in the stay, not by an id, so two spellings of a name make
  // two sections.
  const porEmpresa = [...agruparPor(todas, ({ empresaNome }) => empresaNome || 'sem empresa')].sort(([a], [b]) =>
    compararTexto(a, b),
  )
  // Name and function are text typed by people, so they go through `e`; otherwise a name such as
  // `<b>Zé` would become markup in the page.
  const linha = (estada: Estada) =>
    `<tr><td>${e(estada.pessoaNome)}</td><td>${e(estada.funcao)}</td><td class="cen">${momento(estada.entradaEm)}</td><td class="cen">${momento(estada.saidaEm)}</td><td class="dir">${tempoDaEstada(estada)}</td></tr>`
  return montarPapel({
    relatorio: 'relatorio-fornecedores-evento',
    marca: { ...marca, cor: '#4f46e5' },
    titulo: 'Fornecedores do evento · entradas e saídas',
    identificacao: [evento.nome, evento.localNome, diaBr(evento.data)].filter(Boolean).join(' · '),
    corpo:
      destaquesDoPapel([
        { rotulo: 'Credenciados', valor: String(credenciais.length) },
        {
          rotulo: 'Entraram',
          valor: String(new Set(todas.map(({ credencialId }) => credencialId)).size),
          apoio: quantidadeComNome(porEmpresa.length, 'empresa', 'empresas'),
        },
        {
          rotulo: 'Ainda dentro',
          valor: String(acessosAindaDentro(acessos).length),
          apoio: 'última leitura foi uma entrada',
        },
      ]) +
      (todas.length
        ? porEmpresa.map(([nome, delas]) => secaoDoPapel(nome, tabelaDoPapel(COLUNAS, delas.map(linha)))).join('')
        : notaDoPapel('Nenhuma entrada registrada para este evento.')),
    rodape:
      'Registros da portaria de fornecedores (credencial com QR que muda a cada 30 s, ou registro manual com motivo).',
    densidade: densidadePelasLinhas(todas.length),
    tituloJanela: `Fornecedores — ${evento.localNome} ${diaBr(evento.data)}`,
  })
}

export const abrirRelatorioDosFornecedores = (pedido: Pedido): string | null =>
  abrirPapel(montarRelatorioDosFornecedores(pedido), 'o relatório de fornecedores')
