/**
 * Defines a common question of the portal's help and lists the ones employees see. `TelaAjuda`
 * searches the question, its keywords and its answer, and draws the steps as a numbered list and
 * `para` as a button. There is no logic here, but the paths must be ones the portal can navigate
 * to, and those under 'pedir/' depend on the request type being open to the person.
 */
export interface PerguntaComum {
  /**
   * Must be unique in the list: it is the React key, and the value compared with the portal
   * context to unfold a question.
   */
  id: string
  pergunta: string
  resposta: string
  /**
   * The text of a step is also its React key, so one question must not repeat a step word for
   * word.
   */
  passos?: readonly string[]
  /**
   * Extra search terms, parted by spaces and not shown on screen. They are for words people type
   * that the question and answer lack.
   */
  palavras: string
  /**
   * For a path under 'pedir/', what comes after the question mark fills in the request and is
   * ignored when testing whether the type is open. 'pedir/perda_do_celular' skips that test.
   */
  para?: { caminho: string; rotulo: string }
}

/**
 * The order here is the order on screen when nothing is searched. 'senha' has no `para` because
 * the change is made on the sign-in screen, after leaving the portal. 'atestado' travels as a
 * 'duvida' request with its subject filled in, so its button depends on 'duvida' being open.
 */
export const PERGUNTAS_COMUNS: readonly PerguntaComum[] = [
  {
    id: 'contracheque',
    pergunta: 'Onde vejo o meu contracheque?',
    resposta: 'Em Documentos, assim que a empresa o publica.',
    passos: ['Abra Documentos.', 'Toque no contracheque do mês.', 'Confira e toque em “Recebi e conferi”.'],
    palavras: 'holerite salario pagamento recibo',
    para: { caminho: 'documentos', rotulo: 'Abrir Documentos' },
  },
  {
    id: 'ponto-errado',
    pergunta: 'O meu ponto está errado. O que faço?',
    resposta: 'Conte o que houve antes de o mês fechar. A empresa confere e responde por aqui.',
    passos: ['Abra Meu ponto.', 'Procure o dia em “Dias para olhar”.', 'Toque em “Contar o que houve”.'],
    palavras: 'batida faltou horario atraso falta espelho',
    para: { caminho: 'pedir/ponto_esquecido', rotulo: 'Contar que faltou uma batida' },
  },
  {
    id: 'responder-espelho',
    pergunta: 'Preciso concordar com o espelho de ponto?',
    resposta:
      'Não. Se algo não bate, responda com uma ressalva ou diga que não concorda, e escreva o porquê. A sua resposta fica guardada.',
    palavras: 'ressalva discordar assinar ponto',
    para: { caminho: 'ponto', rotulo: 'Abrir Meu ponto' },
  },
  {
    id: 'pagamento',
    pergunta: 'O salário veio diferente do que eu esperava',
    resposta: 'Veja os descontos no contracheque. Se ainda não entender, pergunte: a resposta vem por escrito.',
    palavras: 'desconto dinheiro a menos inss hora extra',
    para: { caminho: 'pedir/pagamento', rotulo: 'Perguntar sobre o pagamento' },
  },
  {
    id: 'cartao',
    pergunta: 'O meu cartão de vale não passa',
    resposta: 'Avise qual é o cartão e o que aconteceu. A empresa fala com a operadora.',
    palavras: 'vale transporte refeicao alimentacao saldo bilhete',
    para: { caminho: 'pedir/vale_cartao', rotulo: 'Avisar sobre o cartão' },
  },
  {
    id: 'ferias',
    pergunta: 'Quando posso tirar férias?',
    resposta: 'Depois de um ano de trabalho. Quem marca a data é a empresa, e ela avisa com 30 dias.',
    palavras: 'descanso saldo periodo aviso',
    para: { caminho: 'ferias', rotulo: 'Ver as minhas férias' },
  },
  {
    id: 'atestado',
    pergunta: 'Estou com atestado. O que faço?',
    resposta: 'Avise a sua supervisão no mesmo dia e mande a foto do atestado inteiro ao RH.',
    palavras: 'medico doente faltar saude',
    para: { caminho: 'pedir/duvida?assunto=documento&sobre=Atestado', rotulo: 'Mandar o atestado' },
  },
  {
    id: 'celular',
    pergunta: 'Perdi o celular. Alguém pode ver os meus dados?',
    resposta: 'Bloqueie o portal agora, de qualquer aparelho. Para voltar, o RH lhe manda um link novo.',
    palavras: 'roubo furto senha bloquear',
    para: { caminho: 'pedir/perda_do_celular', rotulo: 'Bloquear o portal' },
  },
  {
    id: 'senha',
    pergunta: 'Como troco a senha?',
    resposta: 'Saia do portal e, na tela de entrar, toque em “Primeiro acesso, ou esqueci a senha”.',
    palavras: 'esqueci acesso entrar mudar',
  },
]
