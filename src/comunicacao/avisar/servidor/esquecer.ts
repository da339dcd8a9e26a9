import type { Contexto, Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Esquecimento } from '@/cadastro/servidor/esquecimentos'
import type { Funcionario } from '@/cadastro/tipos'
import { lerEmails } from '@/data/texto/email'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { chaveDaConversa } from '../../conversas/telefone'
import type { ItemDaFilaWhatsApp } from '../../tipos'
import type { EmailEnviado } from '../tipos'
import { esquecerConteudo } from './conteudoNaFila'

type ComContatos = Pick<Funcionario, 'id' | 'email' | 'tel' | 'celular'>

const contatosDe = ({ email, tel, celular }: Partial<ComContatos>): string[] => [
  ...lerEmails(email).emails,
  ...[tel, celular].map(chaveDaConversa).filter(Boolean),
]

/** O contato que é também de outra pessoa, como o da própria empresa, não é dela. */
async function contatosSoDela({ banco }: Meios, raiz: string, pessoa: ComContatos): Promise<Set<string>> {
  const dela = new Set(contatosDe(pessoa))
  const tirar = (contatos: readonly string[]) => {
    for (const contato of contatos) dela.delete(contato)
  }
  for await (const fichas of banco.paginas<Funcionario>(`${raiz}/funcionarios`))
    for (const ficha of fichas) if (ficha.id !== pessoa.id) tirar(contatosDe(ficha))
  for (const { funcionarioId, email } of await banco.buscar<PerfilDeUsuario>(`${raiz}/usuarios`))
    if (funcionarioId !== pessoa.id) tirar(contatosDe({ email }))
  return dela
}

const ESPERA: ReadonlySet<string> = new Set<ItemDaFilaWhatsApp['estado']>(['pendente', 'saindo'])

/** Os históricos de envios guardam para quem foi cada mensagem: de quem se apaga, fica só que uma saiu. */
async function sairDosEnvios(contexto: Contexto, pessoa: ComContatos): Promise<void> {
  const { banco } = contexto
  const ambiente = contexto.ator.orgId
  const raiz = `orgs/${ambiente}`
  const contatos = await contatosSoDela(contexto, raiz, pessoa)
  if (!contatos.size) return

  for await (const cartas of banco.paginas<EmailEnviado>(`${raiz}/emails_enviados`)) {
    const lote = banco.lote()
    for (const { id, para } of cartas) {
      const receberam = para.split(', ')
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
    const lote = banco.lote().atualizar(`${raiz}/wa_fila/${id}`, {
      nomeContato: '',
      telefone: '',
      chave: '',
      ...(ESPERA.has(estado) && { estado: 'cancelado', motivo: 'a pessoa foi apagada do cadastro' }),
    })
    await esquecerConteudo(contexto, ambiente, id, lote)
    await banco.escrever(lote)
  }
}

export const esquecer: Esquecimento = { comOHistorico: sairDosEnvios }
