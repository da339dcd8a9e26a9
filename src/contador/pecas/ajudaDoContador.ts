/**
 * Builds the help entries that tell an accountant whom to turn to, as title and text pairs in
 * display order. The client's name is worked into the sentences that send the reader to the
 * administrator, while the entries about leaving the office and about what to send are the same
 * for every client.
 */
export function ajudaDoContador(nomeDoCliente: string): { titulo: string; texto: string }[] {
  // The preposition is part of the value because it changes with the name: ' Grupo Aurora ' gives
  // "de Grupo Aurora", and a blank name gives "do cliente".
  const cliente = nomeDoCliente.trim() ? `de ${nomeDoCliente.trim()}` : 'do cliente'
  return [
    {
      titulo: 'Dúvida sobre um número ou uma regra',
      texto: `Abra a informação na seção dela: o valor da lei na data, a norma e o link oficial estão ao lado. Se a Base parecer errada, recuse a atualização dizendo por quê (o motivo fica no histórico deste cliente) e avise o administrador ${cliente}, que leva o caso ao suporte da plataforma.`,
    },
    {
      titulo: 'Algo do cliente (um campo, um pedido, uma aprovação)',
      texto: `Fale com o administrador ${cliente}: é ele quem aprova publicações, libera a folha individual e responde pelos dados da empresa.`,
    },
    {
      titulo: 'Problema no sistema ou no seu acesso',
      texto: `Avise o administrador ${cliente}: ele chama o suporte da plataforma. Perdeu o celular dos dois fatores? O pedido vai pelo administrador, e o suporte só zera os dois fatores depois de confirmar com ele pelo contato já cadastrado — nunca por um contato que chegue no próprio pedido.`,
    },
    {
      titulo: 'Alguém saiu do escritório',
      texto:
        'O acesso de cada pessoa é dado por cada cliente, e não acaba quando ela deixa o escritório. Peça no mesmo dia ao administrador de cada um que encerre o acesso dela.',
    },
    {
      titulo: 'O que mandar junto',
      texto:
        'O nome da tela, a empresa (CNPJ), o que você fez e o que apareceu. Nunca mande senha, código dos dois fatores nem documento pessoal de ninguém.',
    },
  ]
}
