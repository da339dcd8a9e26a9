/*
 * Turns the data of a disciplinary measure into a printable HTML document and opens it. The
 * measure type picks the wording: a family with its own editable texts, or the title and
 * declaration stored with the type. The sections are built as named blocks, montarCorpoDoPapel
 * assembles them, and montarPapel wraps the body with brand, title and footer.
 * gerarMedidaDisciplinar is the guarded entry: it refuses before rendering, while
 * papelMedidaDisciplinar builds the HTML without those checks.
 */
import type { Dia } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { abrirPapel } from '@/data/papel/abrir'
import { assinaturasDoPapel, dataDoPapel, notaDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import { montarCorpoDoPapel } from '@/data/papel/corpo'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEscapadoEmHtml } from '@/data/papel/html'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import { formatarCnpj } from '@/data/texto/documento'
import type { IdentidadeVisual } from '@/shell/identidade/identidade'
import { diasPorExtenso, type TipoDeMedida, tipoDeMedida } from './tiposDeMedida'

export interface DadosDaMedidaDisciplinar {
  /** O id da medida. */
  tipo: string
  funcionario: { nome: string; matricula?: string; cargo?: string }
  posto?: { nome: string } | null
  /** O instante do fato; só o dia, quando não se sabe a hora. */
  em: string
  relato: string
  /**
   * The period note needs this day and a type with a day count; without either, the section is
   * left empty.
   */
  suspensaoDe?: Dia
  suspensaoAte?: Dia
  emitidoPor?: string
  empresa?: { nome?: string; cnpj?: string; endereco?: string } | null
  layout: Pick<IdentidadeVisual, 'nomeExibicao' | 'corPrimaria' | 'logoDataUrl'>
  /** A que quem chama abriu no clique. */
  janela?: Window | null
}

const TIPO = 'documento-disciplinar'

/**
 * The result is the suffix of the text keys, so suspensao-3 has 3 days, gives 'Suspensao' and
 * reads tituloSuspensao and declaracaoSuspensao. Null means there are no such keys, and the type's
 * own title and declaration are used.
 */
const familiaDe = ({ id, dias }: TipoDeMedida): 'Advertencia' | 'Suspensao' | 'Regresso' | null => {
  if (id === 'advertencia-escrita') return 'Advertencia'
  if (dias > 0) return 'Suspensao'
  return id === 'regresso-impedimento' ? 'Regresso' : null
}

/**
 * Drops missing and empty parts before joining, so a missing role leaves "Posto: Norte" with no
 * separator dangling in front.
 */
const juntar = (separador: string, ...partes: (string | false | null | undefined)[]) =>
  partes.filter(Boolean).join(separador)

export function papelMedidaDisciplinar(dados: DadosDaMedidaDisciplinar): string {
  const { funcionario, posto, em, relato, suspensaoDe, suspensaoAte, emitidoPor, empresa, layout } = dados
  const { nome, matricula, cargo } = funcionario
  const medida = tipoDeMedida(dados.tipo)
  const familia = familiaDe(medida)
  // An empty company name must also fall through to the display name, which is why this uses ||
  // and not ??.
  const marca = empresa?.nome || layout.nomeExibicao || 'Empresa'
  const dia = dataDoPapel(em)
  // The same values fill the individual texts and the assembled body, so both show the same name,
  // date and day count.
  const vars = {
    colaborador: nome,
    matricula: matricula ?? '',
    data: dia,
    empresa: marca,
    dias: medida.dias,
    dias_extenso: diasPorExtenso(medida.dias),
  }
  const texto = (chave: string) => textoDoPapel(TIPO, chave, vars)
  const titulo = familia ? texto(`titulo${familia}`) : medida.titulo
  const declaracao = familia ? texto(`declaracao${familia}`) : medida.declaracao
  // With no known hour this has to be an empty string: the template prints the value of a falsy
  // hora as it is, and undefined would appear as a word.
  const hora = horaDoInstante(em)
  // Empty when the suspension starts and ends on the same day: 02/03 to 02/03 prints one date and
  // "(1 dia)", while an end on 06/03 adds " a 06/03/2026".
  const fim = suspensaoAte && suspensaoAte !== suspensaoDe ? ` a ${dataDoPapel(suspensaoAte)}` : ''

  // The blocks receive markup, so names, post, account and configured texts are escaped here,
  // before they are mixed with tags. Escaping the finished block instead would also destroy its
  // own tags.
  const secoes = {
    colaborador: secaoDoPapel(
      texto('secaoColaborador'),
      `<b>${escaparHtml(nome)}</b>${matricula ? ` — matrícula ${escaparHtml(matricula)}` : ''}<br/>${escaparHtml(juntar(' · ', cargo, posto && `Posto: ${posto.nome}`))}`,
    ),
    fato: secaoDoPapel(
      texto('secaoFato'),
      `<p><b>Data:</b> ${dia}${hora && ` às ${hora}`}</p><p>${textoEscapadoEmHtml(relato)}</p>`,
    ),
    periodo:
      medida.dias && suspensaoDe
        ? notaDoPapel(
            `<b>Período da suspensão:</b> ${dataDoPapel(suspensaoDe)}${fim} (${vars.dias_extenso})`,
            'atencao',
          )
        : '',
    declaracao: notaDoPapel(textoEscapadoEmHtml(declaracao), 'atencao'),
    recusa: notaDoPapel(textoEscapadoEmHtml(texto('recusaEmAssinar'))),
    assinaturas: assinaturasDoPapel([
      {
        nome: emitidoPor || empresa?.nome || '',
        cargo: 'Pela empresa',
        rotuloVazio: 'Responsável pela empresa',
      },
      {
        nome,
        cargo: 'Colaborador(a)',
        detalhes: [matricula && `Matrícula ${matricula}`],
        rotuloVazio: 'Ciência do(a) colaborador(a)',
      },
    ]),
    testemunhas: assinaturasDoPapel([
      { rotuloVazio: 'Testemunha 1 — nome e CPF' },
      { rotuloVazio: 'Testemunha 2 — nome e CPF' },
    ]),
  }
  const corpo = montarCorpoDoPapel(TIPO, secoes, vars, assinante => assinaturasDoPapel([assinante]))
  // This is the moment of rendering, separate from the date of the fact, so generating the same
  // measure again later prints a new issue time.
  const emissao = `Emitido em ${dataHoraBr(Date.now())}${emitidoPor ? ` por ${emitidoPor}` : ''}. `
  return montarPapel({
    relatorio: TIPO,
    marca: {
      empresa: marca,
      cor: layout.corPrimaria,
      logoDataUrl: layout.logoDataUrl,
      sublinha: juntar('\n', empresa?.cnpj && `CNPJ ${formatarCnpj(empresa.cnpj)}`, empresa?.endereco),
    },
    titulo,
    identificacao: dia,
    selo: { texto: medida.rotulo },
    corpo,
    densidade: 'confortavel',
    rodape: escaparHtml(emissao + texto('rodape')),
    tituloJanela: `${titulo} — ${nome}`,
  })
}

/** Mostra o documento; devolve o que dizer à pessoa quando não há o que mostrar. */
export function gerarMedidaDisciplinar(dados: DadosDaMedidaDisciplinar): string | null {
  // The caller may have opened the window during the click, before the data was checked; closing
  // it here keeps a refusal from leaving an empty window behind.
  const recusar = (motivo: string) => {
    dados.janela?.close()
    return motivo
  }
  // An id that is not in the table resolves to the verbal warning, so it stops here as well.
  if (!tipoDeMedida(dados.tipo).documento)
    return recusar('Advertência verbal é registro interno — não gera documento para assinatura.')
  if (!dados.relato.trim()) return recusar('Escreva o relato antes de gerar o documento — é ele que sustenta a medida.')
  // The message from opening, or null, goes straight back, so callers handle a refusal and an
  // opening problem in the same way.
  return abrirPapel(papelMedidaDisciplinar(dados), 'o documento', dados.janela)
}
