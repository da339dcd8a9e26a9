/*
 * Removes a person's contacts from the e-mail history and the WhatsApp queue when their record is
 * forgotten. It gathers the contacts, discards those that also appear under someone else, and uses
 * what is left to find the entries to change. With nothing left, both histories stay untouched.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Esquecimento } from '@/cadastro/servidor/esquecimentos'
import { lerEmails } from '@/data/texto/email'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { chaveDaConversa } from '../../conversas/telefone'
import type { ItemDaFilaWhatsApp } from '../../tipos'
import type { EmailEnviado } from '../tipos'
import { esquecerConteudo } from './conteudoNaFila'

/** Cada cadastro dá ao telefone o seu nome, e um cliente tem vários contatos. */
interface Contatos {
  email?: string
  tel?: string
  celular?: string
  telefone?: string
  whatsapp?: string
  contatos?: readonly Contatos[]
  contatosPorSetor?: Readonly<Record<string, Contatos>>
}
type ComContatos = Contatos & { id: string }

const CADASTROS = ['funcionarios', 'prestadores', 'clientes', 'contatos_dos_clientes', 'eventos_clientes']

/**
 * Recursive, since a client nests contacts in a list and by sector. Phones go through
 * chaveDaConversa so they can be matched against the queue's chave; empty results are dropped.
 */
const contatosDe = (um: Contatos): string[] => [
  ...lerEmails(um.email).emails,
  ...[um.tel, um.celular, um.telefone, um.whatsapp].map(chaveDaConversa).filter(Boolean),
  ...[...(um.contatos ?? []), ...Object.values(um.contatosPorSetor ?? {})].flatMap(contatosDe),
]

/** O contato que é também de outra pessoa, como o da própria empresa ou o de um cliente, não é dela. */
async function contatosSoDela({ banco }: Meios, raiz: string, pessoa: ComContatos): Promise<Set<string>> {
  // The set only shrinks: if the person has A and B and another record lists B, only A remains.
  const dela = new Set(contatosDe(pessoa))
  if (!dela.size) return dela
  const tirar = (contatos: readonly string[]) => {
    for (const contato of contatos) dela.delete(contato)
  }
  for (const cadastro of CADASTROS)
    for await (const fichas of banco.paginas<ComContatos>(`${raiz}/${cadastro}`))
      for (const ficha of fichas) if (ficha.id !== pessoa.id) tirar(contatosDe(ficha))
  // Accounts count as other people too, unless funcionarioId ties them to this person; otherwise
  // their own login would remove their e-mail from the set.
  for (const { funcionarioId, email } of await banco.buscar<PerfilDeUsuario>(`${raiz}/usuarios`))
    if (funcionarioId !== pessoa.id) tirar(contatosDe({ email }))
  return dela
}

const ESPERA: ReadonlySet<string> = new Set<ItemDaFilaWhatsApp['estado']>(['pendente', 'saindo'])

/** Os históricos de envios guardam para quem foi cada mensagem: de quem se apaga, fica só que uma saiu. */
export async function sairDosEnvios(meios: Meios, ambiente: string, pessoa: ComContatos): Promise<void> {
  const { banco } = meios
  const raiz = `orgs/${ambiente}`
  const contatos = await contatosSoDela(meios, raiz, pessoa)
  if (!contatos.size) return

  for await (const cartas of banco.paginas<EmailEnviado>(`${raiz}/emails_enviados`)) {
    const lote = banco.lote()
    for (const { id, para } of cartas) {
      const receberam = para.split(', ')
      // para is one string joined with ', ', so it is split and rebuilt: 'a, b' without a becomes
      // 'b'. The subject is replaced only when nobody remains.
      const ficam = receberam.filter(email => !contatos.has(email.toLowerCase()))
      if (ficam.length < receberam.length)
        lote.atualizar(`${raiz}/emails_enviados/${id}`, {
          para: ficam.join(', '),
          ...(!ficam.length && { assunto: 'Pessoa apagada do cadastro' }),
        })
    }
    await banco.escrever(lote)
  }

  const mensagens = await banco.buscar<ItemDaFilaWhatsApp>(`${raiz}/wa_fila`, {
    filtros: [['chave', 'in', [...contatos]]],
  })
  for (const { id, estado } of mensagens) {
    // Entries still waiting are also cancelled, as they no longer have a phone to go to; those in
    // other states keep their estado.
    const lote = banco.lote().atualizar(`${raiz}/wa_fila/${id}`, {
      nomeContato: '',
      telefone: '',
      chave: '',
      ...(ESPERA.has(estado) && { estado: 'cancelado', motivo: 'a pessoa foi apagada do cadastro' }),
    })
    // Receives the same lote, so it must run before escrever.
    await esquecerConteudo(meios, ambiente, id, lote)
    await banco.escrever(lote)
  }
}

export const esquecer: Esquecimento = {
  comOHistorico: (contexto, ficha) => sairDosEnvios(contexto, contexto.ator.orgId, ficha),
}
