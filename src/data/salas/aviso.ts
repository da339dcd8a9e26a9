/** Os tipos de mensagem que saem sozinhas, cada um com o seu horário. */
export type TipoDeEnvio = 'massa' | 'transacional' | 'critica'

export const areasDeComunicacao = [
  { id: 'operacoes', nome: 'Operações' },
  { id: 'eventos', nome: 'Eventos' },
  { id: 'pessoas', nome: 'Pessoas' },
  { id: 'assinaturas', nome: 'Assinaturas' },
  { id: 'faturamento', nome: 'Faturamento' },
  { id: 'financeiro', nome: 'Financeiro' },
  { id: 'sistema', nome: 'Sistema' },
] as const

export type AreaDeComunicacao = (typeof areasDeComunicacao)[number]['id']

/** Um campo de um documento de `config`, com pontos: "conciliacao.ativo". */
export interface CampoDaConfig {
  doc: string
  campo: string
}

/** Uma espécie de mensagem que o sistema manda. Cada sala diz as suas em `avisos.ts`. */
export interface AvisoDoSistema {
  /** O de um envio ao cliente é o mesmo de `ENVIOS_AO_CLIENTE`. */
  id: string
  nome: string
  descricao: string
  /** Quem recebe, como se lê na central. */
  destinatario: string
  area: AreaDeComunicacao
  canais: readonly ('email' | 'whatsapp')[]
  /** Só o que vai a gente da própria empresa: a central pode trocar a lista de sempre, que fica em `onde`. */
  destinos?: {
    onde: string
    /** Onde a lista está guardada, se não é quem manda que a traz. */
    lista?: CampoDaConfig
    /** Sem lista nenhuma, vai aos administradores. */
    administradores?: boolean
  }
  /** A tela onde se ajusta o resto. */
  detalhes?: { tela: string; rotulo: string }
  /**
   * Só sai pela conta do servidor, se ele tem uma: na da empresa, outros leriam o que é só de quem recebe, e passariam por ele, ou
   * calariam o que ele tem de saber.
   */
  provaOEndereco?: true
  /**
   * Pela conta do servidor cada empresa manda um tanto de cartas por dia. "fora" não se conta entre elas: os códigos, de que só se
   * conta a quantos endereços vão, e o que é da plataforma. "a-parte" conta-se sem as outras: diz a alguém que outro lhe mexeu no
   * acesso.
   */
  noLimiteDoDia?: 'fora' | 'a-parte'
  /** Sai mesmo com o envio de e-mail desligado. O que só o é por e-mail ainda se desliga no WhatsApp. */
  obrigatorio?: true | 'email'
  /** O aviso que já se desliga noutro lugar. */
  interruptor?: CampoDaConfig & { /** Só manda quando alguém o liga. */ desligadoSemEle?: true }
  chaveWhatsapp?: string
  /** O texto que a plataforma do WhatsApp aprova de antemão: sem ele, o aviso só chega a quem escreveu há pouco. */
  modeloWhatsapp?: ModeloDoSistema
  /** O horário em que ele sai pelo WhatsApp; sem isto, o dos avisos de trabalho. */
  envio?: TipoDeEnvio
}

/** Os avisos de cada sala, que os acrescenta no `avisos.ts` dela. */
// biome-ignore lint/suspicious/noEmptyInterface: cada sala acrescenta os seus
export interface AvisosDasSalas {}

/** O `id` de um aviso que existe. */
export type IdDoAviso = AvisosDasSalas[keyof AvisosDasSalas][number]['id']

/** Criado na conta de cada empresa pelo botão dos modelos que faltam. */
export interface ModeloDoSistema {
  /** Só letras minúsculas, números e "_". */
  nome: string
  categoria: 'UTILITY' | 'MARKETING' | 'AUTHENTICATION'
  /** Com {{1}}, {{2}}…; não pode começar nem acabar por um deles. */
  corpo: string
  /** Um exemplo para cada variável: sem eles, a plataforma recusa o modelo. */
  exemplos: readonly string[]
  /** O endereço termina em {{1}}, que `botao` completa; numa página deste sistema, só o caminho: "/assinatura/". */
  botao?: { texto: string; endereco: string; exemplo: string }
}
