import { enderecoDoConector, type MensagemQueVeio, type PedidoAoPrograma, type Pulso } from '../protocolo'

type Pedido = { id: string } & PedidoAoPrograma

/** O programa do computador do escritório, visto do servidor: pareia, dá sinal e faz um pedido de cada vez. */
export function abrirProgramaDeTeste(servidor: string) {
  let chave = ''
  const feitos: Pedido[] = []

  async function dizer<T>(acao: string, corpo: object = {}): Promise<T> {
    const resposta = await fetch(servidor + enderecoDoConector(acao), {
      method: 'POST',
      headers: { 'content-type': 'application/json', authorization: `Bearer ${chave}` },
      body: JSON.stringify(corpo),
    })
    if (!resposta.ok) throw new Error(`${resposta.status} ${await resposta.text()}`)
    return resposta.json() as Promise<T>
  }

  const proximo = async () => (await dizer<{ pedido: Pedido | null }>('proximo')).pedido

  /** O que o WhatsApp daria em troca do pedido. */
  const emTroca = (pedido: Pedido) =>
    pedido.fazer === 'criar-grupo'
      ? { jid: `grupo-${feitos.length}@g`, link: `https://convite.example/${feitos.length}` }
      : pedido.fazer === 'renovar-link'
        ? { link: `https://convite.example/novo-${feitos.length}` }
        : {}

  return {
    feitos,
    proximo,
    dizer,
    async parear(codigo: string, computador = 'RECEPCAO') {
      const dada = await dizer<{ chave: string }>('parear', { codigo, computador })
      chave = dada.chave
    },
    pulso: (pulso: Pulso = { estado: 'conectado', numeroFinal: '4321' }) => dizer('pulso', pulso),
    /** Leva o pedido seguinte, faz o que ele diz e conta; nulo quando não há nenhum para agora. */
    async trabalhar(): Promise<Pedido | null> {
      const pedido = await proximo()
      if (!pedido) return null
      feitos.push(pedido)
      await dizer('desfecho', { id: pedido.id, estado: 'enviado', ...emTroca(pedido) })
      return pedido
    },
    receber: (...mensagens: (Pick<MensagemQueVeio, 'id' | 'texto'> & Partial<MensagemQueVeio>)[]) =>
      dizer('mensagens', {
        mensagens: mensagens.map(mensagem => ({
          jid: `${mensagem.numero ?? 'escondido'}@s`,
          em: new Date().toISOString(),
          ...mensagem,
        })),
      }),
    membros: (grupo: string, numeros: string[]) => dizer('membros', { grupo, numeros }),
  }
}
