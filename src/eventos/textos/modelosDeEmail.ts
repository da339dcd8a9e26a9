/**
 * Holds the built-in subject, body and closing of each event email, with `{{...}}` places that
 * `preencherTexto` fills in. The record is keyed by this union, so a new kind does not compile
 * until it has its three texts. Paragraphs are separate lines because the filling works line by
 * line: `{{descricao}}` stands alone in the invitation, and disappears when it has no value.
 * `FRASE_DO_ACEITE` is its own constant and paragraph so that the exact sentence can be found and
 * removed from an invoice letter.
 */
export type TipoDeEmailDoEvento = 'fatura' | 'conviteEvento' | 'cadastroPrestador' | 'termoAssinado' | 'relatorioNoite'

/**
 * These are templates, not finished text: subject, body and closing may each contain places.
 */
export interface TextosDoEmail {
  assunto: string
  corpo: string
  /**
   * Kept apart from the body so something can stand between them: the `relatorioNoite` closing
   * mentions a button above it.
   */
  despedida: string
}

/**
 * Puts one blank line between parts: 'a' and 'b' give 'a\n\nb'. A single '\n' inside a part stays
 * a plain line break, as in the invoice sign-off.
 */
const paragrafos = (...partes: string[]) => partes.join('\n\n')

/** Da carta de uma fatura com alguma noite por assinar, esta frase sai. */
export const FRASE_DO_ACEITE =
  'O termo já foi conferido e assinado pelo responsável da casa — o que segue é exatamente o que foi aceito ali.'

/** O texto de fábrica de cada carta: vale enquanto o ambiente não escolher outro. */
export const modelosDeEmail: Readonly<Record<TipoDeEmailDoEvento, TextosDoEmail>> = {
  fatura: {
    assunto: '{{empresa}} · Fatura {{numero}} — {{casa}} ({{data}})',
    corpo: paragrafos(
      'Olá, {{casa}}!',
      'Aqui é a equipe da {{empresa}}. Segue a cobrança do serviço que prestamos no {{evento}} em {{data}}, com {{pessoas}} profissional(is) em campo.',
      FRASE_DO_ACEITE,
    ),
    despedida: paragrafos(
      'A fatura completa vai em PDF anexo. Qualquer dúvida sobre a conferência, é só responder este e-mail que a nossa administração acompanha.',
      'Obrigado pela parceria,\nEquipe {{empresa}}',
    ),
  },
  conviteEvento: {
    assunto: '{{empresa}} · Convite de trabalho — {{evento}} em {{data}}',
    corpo: paragrafos(
      'Olá, {{nome}}!',
      'A {{empresa}} está montando a equipe para o {{evento}} e gostaria de contar com você.',
      '{{descricao}}',
    ),
    despedida: paragrafos(
      'Leve documento com foto. O check-in é feito pelo reconhecimento facial na entrada, e a diária só conta com entrada e saída registradas no local.',
      'Equipe {{empresa}}',
    ),
  },
  cadastroPrestador: {
    assunto: '{{empresa}} · Cadastro concluído',
    corpo: paragrafos(
      'Olá, {{nome}}!',
      'Seu cadastro na equipe da {{empresa}} está concluído. A partir de agora você pode ser escalado para os nossos eventos.',
    ),
    despedida: paragrafos(
      'Fique de olho no grupo: os convites de trabalho chegam por lá. Na porta do evento, seu check-in é pelo rosto — sem fila de lista.',
      'Equipe {{empresa}}',
    ),
  },
  termoAssinado: {
    assunto: '{{empresa}} · Termo assinado — {{evento}} ({{data}})',
    corpo: paragrafos(
      'Olá, {{casa}}!',
      'Confirmamos o recebimento do termo de execução do serviço do {{evento}}, em {{data}}, assinado por {{assinante}} e conferindo {{pessoas}} profissional(is).',
    ),
    despedida: paragrafos('Se precisar da via assinada em PDF, é só responder este e-mail.', 'Equipe {{empresa}}'),
  },
  relatorioNoite: {
    assunto: '{{empresa}} · Relatório do evento — {{evento}} ({{data}})',
    corpo: paragrafos(
      'Olá, {{casa}}!',
      'Segue o relatório da noite de {{data}} no {{evento}}: {{pessoas}} profissional(is) em campo, {{ocorrencias}} ocorrência(s) registrada(s), objetos encontrados e o encerramento — com fotos.',
    ),
    despedida: paragrafos(
      'O relatório completo abre pelo botão acima e pode ser salvo em PDF. Ficamos à disposição para qualquer esclarecimento.',
      'Equipe {{empresa}}',
    ),
  },
}
