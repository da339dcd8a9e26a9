/*
 * One public endpoint serves the four steps of getting a portal password, told apart by "acao".
 * The schema bounds the shape and length of the input, conferir then checks the CPF and password,
 * and the work goes to the link or code module. Only opening a link returns data; the other steps
 * answer with an empty object.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { cpfValido } from '@/data/texto/documento'
import { ehIdDeAmbiente } from '@/sessao/ajustes'
import { problemaDaSenhaDoPortal } from '../acesso'
import { criarSenhaPeloCodigo, pedirCodigo } from './senhaPorCodigo'
import { abrirConvite, criarSenhaPeloLink } from './senhaPorLink'

const org = z.string().refine(ehIdDeAmbiente, 'O endereço do portal não está certo.')
const token = z.string().max(100)
const cpf = z.string().max(20)
const senha = z.string().max(500)

/**
 * Throws the first problem found, CPF before password. A code request carries no password, so
 * undefined skips that rule, while an empty string is still checked.
 */
function conferir(pedido: { cpf: string; senha?: string }): void {
  const problema = !cpfValido(pedido.cpf)
    ? 'Confira o CPF: os números não batem.'
    : pedido.senha !== undefined && problemaDaSenhaDoPortal(pedido.senha)
  if (problema) throw new ErroDaNuvem('invalid-argument', problema)
}

/** O primeiro acesso ao portal e a senha nova, para quem ainda não tem como entrar. */
export default funcaoPublica({
  entrada: z.discriminatedUnion('acao', [
    z.object({ acao: z.literal('abrirLink'), org, token }),
    z.object({ acao: z.literal('senhaPeloLink'), org, token, cpf, senha }),
    z.object({ acao: z.literal('pedirCodigo'), org, cpf }),
    z.object({ acao: z.literal('senhaPeloCodigo'), org, cpf, codigo: z.string().max(20), senha }),
  ]),
  async executar(pedido, contexto): Promise<{ empresa?: string }> {
    // Comes before conferir because this request has no CPF to check.
    if (pedido.acao === 'abrirLink') return abrirConvite(contexto, pedido.org, pedido.token)
    conferir(pedido)
    // Not awaited: pedirCodigo returns before the code is sent, so the answer is the same empty
    // object whether or not the CPF belongs to somebody.
    if (pedido.acao === 'pedirCodigo') pedirCodigo(contexto, pedido.org, pedido.cpf)
    else if (pedido.acao === 'senhaPeloLink') await criarSenhaPeloLink(contexto, pedido)
    else await criarSenhaPeloCodigo(contexto, pedido)
    return {}
  },
})
