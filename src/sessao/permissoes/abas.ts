/** Uma função de aplicativo: a chave vale na mesma lista das telas. */
export interface Capacidade {
  /**
   * Compared by exact string with a person's module keys, so after a rename a module list that
   * still holds the old spelling stops matching.
   */
  key: string
  rotulo: string
  ajuda: string
  /** Ligada para todos, não se tira. */
  sempre?: boolean
}

/**
 * ehSoDeEventos is built from this list, so an entry added or removed here also changes who counts
 * as having nothing but the events app.
 */
export const abasDoAppDeEventos: readonly Capacidade[] = [
  {
    key: 'eventos-campo',
    rotulo: 'Abrir o app de eventos',
    ajuda: 'A base — já traz a Escala do dia junto. Só quer UMA função? Deixe esta desmarcada e marque só a aba dela',
  },
  { key: 'eventos-campo-agenda', rotulo: 'Ver a agenda', ajuda: 'Os eventos das próximas semanas, sem valores' },
  {
    key: 'eventos-campo-criar',
    rotulo: 'Criar evento',
    ajuda: 'Marcar evento novo escolhendo a equipe pronta da casa (o preço vem da central)',
  },
  { key: 'eventos-campo-escala', rotulo: 'Mexer na escala', ajuda: 'Tirar, substituir e incluir gente na porta' },
  {
    key: 'eventos-campo-ordem-chegada',
    rotulo: 'Pode abrir link de ORDEM DE CHEGADA',
    ajuda:
      'Sem isto, o convite dele só PERGUNTA disponibilidade e a escala é fechada por ele, um a um. Com isto, ele pode criar link que ocupa a vaga sozinho',
  },
  {
    key: 'eventos-campo-ocorrencias',
    rotulo: 'Livro de ocorrências',
    ajuda: 'Registrar o que aconteceu, com hora e foto',
  },
  {
    key: 'eventos-campo-relatorio',
    rotulo: 'Relatório da noite (para a casa)',
    ajuda:
      'Preencher e assinar o relatório do evento que vai ao dono da casa: efetivo, fotos, achados e perdidos, ocorrências, encerramento — e enviar',
  },
  {
    key: 'eventos-campo-termo',
    rotulo: 'Termo da casa (colher assinatura)',
    ajuda: 'Mandar o link para o responsável da casa assinar o termo pelo celular',
  },
  { key: 'eventos-campo-rosto', rotulo: 'Refazer o rosto', ajuda: 'Fotografar de novo quem o check-in não reconhece' },
  {
    key: 'eventos-campo-rota',
    rotulo: 'Rota da noite (casas de show)',
    ajuda: 'Passar nas CASAS com chegada automática por GPS — aparece na barra como "Casas"',
  },
  {
    key: 'eventos-campo-bi',
    rotulo: 'BI Executivo (dono)',
    ajuda:
      'Os números do negócio: recebido no mês, quem deve, lucro da noite. Os DADOS exigem nível Admin ou Financeiro',
  },
]

/**
 * ehSoDaTelevisao tests against this list, and montarAtor turns that answer into soOlha for anyone
 * who is not Admin. A second entry here would therefore put more accounts under the wall panel's
 * restrictions.
 */
export const abasDaTelevisao: readonly Capacidade[] = [
  {
    key: 'painel-tv',
    rotulo: 'Ver o Painel TV',
    ajuda:
      'A tela da parede, sem menu. Um login só com isto entra direto nela e serve para deixar ligado numa televisão',
  },
]

/**
 * Neither test below is built from this list. One of its keys next to event keys is still enough
 * to make ehSoDeEventos answer false, as with 'eventos-campo' and 'campo' together.
 */
export const abasDoAppDeCampo: readonly Capacidade[] = [
  {
    key: 'campo',
    rotulo: 'Abrir o app de campo',
    ajuda: 'O início do aplicativo no celular, com os avisos da central',
  },
  { key: 'ponto-celular', rotulo: 'Bater ponto', ajuda: 'Marcar o ponto pelo celular, com rosto e local' },
  { key: 'minha-escala', rotulo: 'Ver a própria escala', ajuda: 'Os dias e horários da pessoa, e o pedido de troca' },
  { key: 'minha-ronda', rotulo: 'Fazer rondas', ajuda: 'As rondas do posto, com leitura dos pontos e fotos' },
  {
    key: 'minha-rota',
    rotulo: 'Rota de visitas',
    ajuda: 'Para o supervisor: os postos do dia e o relatório da visita',
  },
  { key: 'minha-escolta', rotulo: 'Escolta', ajuda: 'A missão da guarnição, da saída à volta' },
  { key: 'tarefas', rotulo: 'Checklists', ajuda: 'Preencher as rotinas do dia e resolver o que ficou pendente' },
  { key: 'vistoria-frota', rotulo: 'Vistoria de veículo', ajuda: 'Retirar e devolver o carro com fotos e km' },
  { key: 'ler-codigo', rotulo: 'Ler código', ajuda: 'Apontar a câmera para a etiqueta de um bem ou material' },
  { key: 'auditoria-posto', rotulo: 'Auditoria de bens', ajuda: 'Conferir no posto os bens que deveriam estar lá' },
  { key: 'despesa-campo', rotulo: 'Despesa de campo', ajuda: 'Pedir de volta o que gastou no serviço, com a nota' },
  { key: 'mensagens', rotulo: 'Mensagens', ajuda: 'Conversar com a central' },
]

/**
 * Takes the tab list first and returns a test for a person's modules: each of them must be in that
 * list. The length check matters because every() is true on an empty array; without it, a person
 * with no modules, which montarAtor passes as [], would count as limited to those tabs. One
 * foreign key is enough for false; order and repeats make no difference.
 */
const soDestas =
  (abas: readonly Capacidade[]) =>
  (modulos: readonly string[]): boolean =>
    modulos.length > 0 && modulos.every(key => abas.some(aba => aba.key === key))

/**
 * ['eventos-campo-agenda', 'eventos-campo-bi'] gives true even without the base key
 * 'eventos-campo'; adding 'mensagens' gives false.
 */
export const ehSoDeEventos = soDestas(abasDoAppDeEventos)
/**
 * True for ['painel-tv'] and false for ['painel-tv', 'campo'], so one more module takes the person
 * out of soOlha.
 */
export const ehSoDaTelevisao = soDestas(abasDaTelevisao)
