import { PDF } from '@libpdf/core'
import { documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { novoId } from '@nuvem/comum/caminhos'
import { clienteDeAssinaturas } from '@/assinaturas/cliente'
import type { AssinaturaCriar, Atende } from '@/assinaturas/contratos'
import type { PedidoDeEnvelope } from '@/assinaturas/tipos'
import type { Chamado } from '@/campo/chamados/chamado'
import { updateItem } from '@/data/gravacao/itens'
import type { Membro } from '@/usuarios/grupos/membros'
import { criarConta } from '@/usuarios/pessoas/contas'
import { gravarPessoa } from '@/usuarios/pessoas/gravarPessoa'
import { abrirPessoa, type RascunhoDePessoa } from '@/usuarios/pessoas/rascunho'
import { type Atos, type Gemeo, MOTIVO, type Mundo } from './gemeos'

/* Quem entra, o que pode, o que pede, e o que assina. */

const mandarAssinar = noServidor<Atende<AssinaturaCriar>>('assinaturaCriar')

const SENHA = 'segredo1'
const COMO_GRAVAR = { modeloSoma: false, contribuicao: null }

export function atosDosAcessos(mundo: Mundo): Atos {
  const { lerOnde, lerUm, raiz, servidor, marta } = mundo
  const emailDe = ({ marca }: Gemeo) => `${marca}@casa.example`

  async function darEntrada(gemeo: Gemeo, role: 'Cliente' | 'RH'): Promise<string> {
    const acesso = { nome: gemeo.marca, senha: SENHA, role, email: emailDe(gemeo), clienteId: gemeo.cliente }
    return (await criarConta(acesso)).uid
  }

  /** "Salvar permissões". Responde como se volta ao que era. */
  async function mudar(uid: string, mudanca: Partial<RascunhoDePessoa>): Promise<() => Promise<unknown>> {
    const perfil = await lerUm<Membro>('usuarios', uid)
    const aberto = abrirPessoa(perfil)
    await gravarPessoa(perfil, aberto, { ...aberto, ...mudanca }, COMO_GRAVAR)
    const era = Object.fromEntries(Object.keys(mudanca).map(campo => [campo, aberto[campo as keyof RascunhoDePessoa]]))
    return () => mudar(uid, era)
  }

  async function pedirPeloPortal(gemeo: Gemeo) {
    await darEntrada(gemeo, 'Cliente')
    const pagina = new PaginaDeTeste(servidor.endereco, { privada: true })
    await pagina.nuvem.autenticacao.entrar(emailDe(gemeo), SENHA)
    const pedido = { titulo: 'Portão', descricao: 'Não fecha.', status: 'Aberto', postoId: gemeo.portaria }
    const chamado = documentoPorCaminho(pagina.banco, `${raiz}/chamados/${gemeo.marca}`)
    await gravarDocumento(chamado, { ...pedido, clienteId: gemeo.cliente })
    await pagina.fechar()
  }

  return {
    'deixar entrar um cliente, e bloqueá-lo': {
      async fazer(gemeo) {
        const uid = await darEntrada(gemeo, 'Cliente')
        return () => mudar(uid, { ativo: false })
      },
    },
    'atender o que um cliente pediu': {
      antes: pedirPeloPortal,
      async fazer({ cliente }) {
        const [{ id }] = (await lerOnde<Chamado>('chamados', 'clienteId', cliente)) as [Chamado]
        await updateItem('chamados', id, { status: 'Concluído', resposta: 'Arranjado.' })
        return () => updateItem('chamados', id, { status: 'Aberto', resposta: '' })
      },
    },
    'dar mais direitos a alguém, e só numa empresa': {
      antes: gemeo => darEntrada(gemeo, 'RH'),
      async fazer(gemeo) {
        const [{ id }] = (await lerOnde<Membro>('usuarios', 'email', emailDe(gemeo))) as [Membro]
        const direitos = { papeisExtras: ['Financeiro'], empresasPermitidas: [gemeo.empresa], acoes: { excluir: true } }
        return mudar(id, direitos)
      },
    },
    'mandar assinar, e cancelar': {
      async fazer({ ana, marca }) {
        const pdf = PDF.create()
        pdf.addPage()
        const caminho = `${raiz}/assinaturas/rascunhos/${marta.uid}/${marca}.pdf`
        const quem = {
          id: 'ana',
          nome: ana,
          cpf: null,
          email: `${marca}@casa.example`,
          celular: null,
          papel: 'assinar',
          ordem: 1,
          canais: ['email'],
          fatores: [],
          canalDoLink: 'link',
          funcionarioId: ana,
          rubricarTodas: false,
        } as const
        const pedido = {
          titulo: 'Regulamento',
          pasta: '',
          modo: 'assinatura',
          ordem: 'paralela',
          mensagem: '',
          prazoDias: 30,
          lembreteACadaDias: 0,
          documentos: [{ rascunhoCaminho: caminho, nome: 'Regulamento.pdf' }],
          campos: [],
          signatarios: [quem],
          origem: { tipo: 'avulso' },
        } as unknown as PedidoDeEnvelope
        const arquivo = new Blob([new Uint8Array(await pdf.save())], { type: 'application/pdf' })
        await clienteDeAssinaturas.subirRascunho(caminho, arquivo)
        const { envelopeId } = await mandarAssinar({ chave: novoId(), pedido })
        return () => clienteDeAssinaturas.agir(envelopeId, 'cancelar', { motivo: MOTIVO })
      },
    },
  }
}
