/*
 * Decides how each type of paper is previewed with invented data and returns a function that needs
 * just the brand. Some types have a hand-written sample that calls the same builder as the real
 * paper; others with texts of their own get a page listing those texts and placeholder sections.
 * The samples share one invented person and company data derived from the brand, so they look
 * alike across papers.
 */
import { papelAvisoDeFerias } from '@/afastamentos/ferias/papelAvisoDeFerias'
import { papelTermoOpcaoVt } from '@/beneficios/transporte/ficha/papelTermoOpcaoVt'
import { papelMedidaDisciplinar } from '@/cadastro/disciplina/papelMedidaDisciplinar'
import { assinaturasDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarCorpoDoPapel } from '@/data/papel/corpo'
import { DECLARACOES } from '@/data/papel/declaracoes'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { papelTemTextos, textoDoPapel } from '@/data/papel/textosDosPapeis'
import { tipoDePapel } from '@/data/papel/tiposDePapel'
import { papeisDaFolhaManual } from '@/ponto/folhaManual/papelDaFolhaManual'
import { cartaDeExemplo } from '../../cartas/cartaDeExemplo'
import { papelDaCarta } from '../../cartas/papelDaCarta'
import { dadosDeExemploDoPonto } from './dadosDeExemploDoPonto'

/**
 * Passed whole to several builders under different keys (func, funcionario, colaborador), so a
 * changed field shows up in each of those samples.
 */
const PESSOA = {
  nome: 'Ana Ribeiro (exemplo)',
  cpf: '123.456.789-09',
  cargo: 'Vigilante',
  matricula: '000123',
  admissao: '2024-03-04',
}

/**
 * Only the name comes from the brand; the registration number and address are invented.
 */
const empresaDe = (marca: MarcaDoPapel) => ({
  nome: marca.empresa,
  cnpj: '12.345.678/0001-90',
  endereco: 'Rua do Exemplo, 100 — Centro, Rio de Janeiro/RJ',
})
/**
 * Reshapes the brand for the builders that expect a layout object instead of the brand itself; a
 * missing colour or logo becomes an empty string.
 */
const identidadeDe = (marca: MarcaDoPapel) => ({
  nomeExibicao: marca.empresa,
  corPrimaria: marca.cor ?? '',
  logoDataUrl: marca.logoDataUrl ?? '',
})

/** Os que a Central mostra como eles são, com dados inventados. */
const COM_DADOS: Readonly<Record<string, (marca: MarcaDoPapel) => string>> = {
  'aviso-ferias': marca =>
    papelAvisoDeFerias(
      {
        func: PESSOA,
        inicio: '2026-11-03',
        fim: '2026-11-22',
        diasGozados: 20,
        diasAbono: 10,
        pagarAteISO: '2026-10-30',
        aquisitivoDe: '2025-03-04',
        aquisitivoAte: '2026-03-03',
        empresa: empresaDe(marca),
      },
      marca,
    ),
  'documento-disciplinar': marca =>
    papelMedidaDisciplinar({
      tipo: 'suspensao-3',
      funcionario: PESSOA,
      posto: { nome: 'Posto de exemplo' },
      em: '2026-09-14T22:10:00.000Z',
      relato: 'Deixou o posto antes da chegada da rendição, sem avisar a supervisão.',
      suspensaoDe: '2026-09-16',
      suspensaoAte: '2026-09-18',
      empresa: empresaDe(marca),
      layout: identidadeDe(marca),
    }),
  'termo-opcao-vt': marca =>
    papelTermoOpcaoVt({
      empresa: empresaDe(marca),
      layout: identidadeDe(marca),
      colaborador: PESSOA,
      enderecoResidencial: 'Rua das Flores, 20 — Madureira, Rio de Janeiro/RJ',
      localTrabalho: 'Posto de exemplo',
      trechos: [
        { id: '1', modo: 'trem', descricao: 'Ramal do exemplo', tarifaId: null, tarifaCentavos: 760, viagensDia: 2 },
        { id: '2', modo: 'onibus', descricao: 'Linha 100', tarifaId: null, tarifaCentavos: 470, viagensDia: 2 },
      ],
      tabela: [],
      integracoes: [],
      diasPrevistos: 22,
      emitidoEm: new Date('2026-10-21T15:00:00Z'),
    }),
  'carta-apresentacao': marca => papelDaCarta(cartaDeExemplo(marca.empresa), { marca, vias: true }),
  'folha-ponto-manual': marca =>
    papeisDaFolhaManual(['5x2', '12x36'].map(jornada => dadosDeExemploDoPonto(marca, jornada))),
}

/** As partes na ordem da empresa, e cada texto como ele sai: para o papel de que não há dados inventados. */
function papelPelosTextos(tipo: string, marca: MarcaDoPapel): string {
  // The assertion holds because exemploDoPapel calls this only after papelTemTextos has accepted
  // the type; a new caller must make the same check.
  const { textos, secoes } = DECLARACOES[tipo]!
  // Keyed by section id so that montarCorpoDoPapel can place them; each section keeps its real
  // heading over a grey placeholder.
  const partes = Object.fromEntries(
    secoes.map(({ id, rotulo }) => [
      id,
      secaoDoPapel(rotulo, '<p style="color:#94a3b8">O sistema preenche esta parte.</p>'),
    ]),
  )
  // A type with no declared sections skips the assembly and contributes no body, leaving just the
  // table of texts.
  const corpo = secoes.length ? montarCorpoDoPapel(tipo, partes, {}, assinante => assinaturasDoPapel([assinante])) : ''
  // The title and footer are taken out of the table because they appear in their own places on the
  // page.
  const noCorpo = textos.filter(({ chave }) => chave !== 'titulo' && chave !== 'rodape')
  // The label is escaped as plain text, while the text itself goes through textoEmHtml to become
  // markup.
  const linhas = noCorpo.map(
    ({ chave, rotulo }) => `<tr><td>${escaparHtml(rotulo)}</td><td>${textoEmHtml(textoDoPapel(tipo, chave))}</td></tr>`,
  )
  const colunas = [{ cabecalho: 'Texto', largura: '30%' }, { cabecalho: 'Como sai' }]
  // Tells whether the type declares a given text, so one without 'titulo' falls back to the type's
  // name and one without 'rodape' gets no footer.
  const tem = (chave: string) => textos.some(texto => texto.chave === chave)
  return montarPapel({
    relatorio: tipo,
    marca,
    titulo: tem('titulo') ? textoDoPapel(tipo, 'titulo') : (tipoDePapel(tipo)?.nome ?? ''),
    identificacao: 'Exemplo',
    corpo: corpo + secaoDoPapel('Textos deste papel', tabelaDoPapel(colunas, linhas)),
    rodape: tem('rodape') ? escaparHtml(textoDoPapel(tipo, 'rodape')) : null,
  })
}

/** Nulo para o papel sem textos próprios, que só tem um miolo de exemplo. */
export function exemploDoPapel(tipo: string): ((marca: MarcaDoPapel) => string) | null {
  // hasOwn keeps a type such as 'constructor' from picking up a function inherited from
  // Object.prototype instead of a sample.
  const comDados = Object.hasOwn(COM_DADOS, tipo) ? COM_DADOS[tipo]! : null
  // Invented data wins over the list of texts: 'aviso-ferias' uses its own sample even if it has
  // texts too. The brand is applied later, so callers can keep the returned function while the
  // brand changes.
  return comDados ?? (papelTemTextos(tipo) ? marca => papelPelosTextos(tipo, marca) : null)
}
