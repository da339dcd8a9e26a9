/*
 * Issues a presentation letter: it reads the records the letter copies from, has validarCarta turn
 * them and the form into a snapshot, takes the next number and writes counter and letter in one
 * transaction. The number doubles as the letter's document id, so the counter must never go back.
 * The whole step is handed to umaVez under the request's key, together with the inputs that
 * identify the request.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import { umIdOuVazio } from '@/data/servidor/umId'
import type { Posto } from '@/escalas/tipos'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import type { ContadorDasCartas } from '../../tipos'
import { podeEmitirCartas } from '../direitos'
import { MAIOR_NUMERO_INICIAL, motivosDaCarta, NUMERO_MAXIMO_DA_CARTA } from '../motivosDaCarta'
import { diaDaCarta, validarCarta } from '../validarCarta'
import { caminhoDaCarta } from './cartaNaMesa'

const texto = z.string().max(2000)

const formulario = z.object({
  data: texto,
  local: texto,
  motivo: z.enum(['', ...motivosDaCarta.map(motivo => motivo.id)]),
  motivoOutro: texto,
  inicio: texto,
  fim: texto,
  horario: texto,
  escala: texto,
  observacao: texto,
  destinatario: z.object({ nome: texto, posto: texto, endereco: texto, aosCuidados: texto }),
  mascararCpf: z.boolean(),
})

/**
 * Without a counter, the initial number is used as it is, or 1 if none came: 250 gives 250. Once a
 * counter exists the initial number is ignored: with ultimo at 41 the result is 42, whatever the
 * form says.
 */
function proximoNumero(contador: ContadorDasCartas | null, inicial: number | undefined): number {
  if (!contador) return inicial ?? 1
  // Stops instead of starting again from 1, because a repeated number would write over the letter
  // already stored under that id.
  if (!Number.isInteger(contador.ultimo))
    throw recusa('O contador das cartas está ilegível — chame o suporte antes de emitir.')
  if (contador.ultimo >= NUMERO_MAXIMO_DA_CARTA) throw recusa('O número das cartas passou do limite — chame o suporte.')
  return contador.ultimo + 1
}

/** O número e a carta nascem juntos, ou nenhum dos dois. */
export default funcao({
  entrada: z.object({
    chave: z.string().min(1).max(100),
    funcionarioId: umIdOuVazio,
    postoId: umIdOuVazio,
    form: formulario,
    /** O da primeira carta; depois dela, ninguém o escolhe. */
    numeroInicial: z.number().int().min(1).max(MAIOR_NUMERO_INICIAL).optional(),
  }),
  quem: podeEmitirCartas,
  executar: ({ chave, funcionarioId, postoId, form, numeroInicial }, { ator, umaVez }) => {
    const emitir = async (t: Transacao) => {
      const raiz = `orgs/${ator.orgId}`
      // A record that is missing, was not chosen or lies beyond the actor's reach comes back as
      // null in all three cases. validarCarta then treats it as not filled in, so the refusal does
      // not reveal that the record exists.
      const aoAlcance = async <T extends { id: string }>(colecao: ColecaoConhecida, qual: string | undefined) => {
        const lido = qual ? await t.ler<T>(`${raiz}/${colecao}/${qual}`) : null
        return lido && estaAoAlcance(colecao, ator, { id: lido.id, dados: { ...lido } }) ? lido : null
      }
      const funcionario = await aoAlcance<Funcionario>('funcionarios', funcionarioId)
      const dia = diaDaCarta(form)
      const guardado = await aoAlcance<Posto>('postos', postoId)
      // The post is taken as of the letter's day before the client is read, because the client id
      // comes from this dated version and may differ from today's.
      const posto = guardado && naData(guardado, dia)
      const { problemas, retrato } = validarCarta(form, {
        funcionario,
        posto,
        cliente: await aoAlcance<Cliente>('clientes', posto?.clienteId),
        empresa: await aoAlcance<Empresa>('empresas', funcionario ? empresaNoDia(funcionario, dia) : undefined),
      })
      if (!retrato) throw recusa(problemas.join(' '))

      const contador = `${raiz}/cartas_apresentacao_numeracao/atual` as const
      const numero = proximoNumero(await t.ler<ContadorDasCartas>(contador), numeroInicial)
      const emitidaEmISO = agoraEmISO()
      t.gravar(contador, { ultimo: numero })
      t.gravar(caminhoDaCarta(ator, String(numero)), {
        ...retrato,
        numero,
        emitidaEmISO,
        emitidaPor: { uid: ator.uid, nome: ator.nome.slice(0, 120) },
        situacao: 'emitida',
      })
      return { numero, emitidaEmISO }
    }
    // Sem o número inicial: quem repete o pedido já vê o contador que a primeira vez deixou, e não o diz mais.
    return umaVez(chave, emitir, { funcionarioId, postoId, form })
  },
})
