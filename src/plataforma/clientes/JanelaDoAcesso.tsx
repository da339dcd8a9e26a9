/*
 * Prepares the access message for a client's administrator and shows it for sending. Opening the
 * dialog runs prepararAcesso through useLeitura, which draws a password, gives it to the server
 * and builds the text from the answer. MensagemDoAcesso reports when the message is sent; until
 * then, a new password makes closing ask first.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { useLeitura } from '@/data/leituras/useLeitura'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { enderecoPublicoDoSistema } from '@/sessao/ajustes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Ambiente } from '@/sessao/tipos'
import { gerarSenhaDoNovoCliente, linkDeEntrada, textoDoAcessoDoCliente } from './acessoDoCliente'
import { MensagemDoAcesso, SAIR_SEM_MANDAR } from './MensagemDoAcesso'

const mandarAcesso = noServidor<typeof import('./servidor/mandarAcesso.funcao')>('mandarAcesso')

/**
 * More than a read: each run draws another password and sends it to the server, so a repeat can
 * replace the one shown before.
 */
async function prepararAcesso(orgId: string) {
  const senha = gerarSenhaDoNovoCliente()
  const { nome, email, empresa, comSenhaNova } = await mandarAcesso({ orgId, senha })
  const link = linkDeEntrada(enderecoPublicoDoSistema(), orgId)
  // The password enters the text only when the server says it is the new one. Spreading false adds
  // nothing, and the text then tells the person to use the password they already have.
  return {
    email,
    empresa,
    comSenhaNova,
    texto: textoDoAcessoDoCliente({ nome, empresa, link, email, ...(comSenhaNova && { senha }) }),
  }
}

/** O acesso de quem administra o cliente, pronto para mandar outra vez. */
export function JanelaDoAcesso({ cliente: { id, nome }, aoFechar }: { cliente: Ambiente; aoFechar: () => void }) {
  // Part of the reading key, so trying again after a failure turns "id/0" into "id/1" and asks for
  // a fresh preparation.
  const [vez, setVez] = useState(0)
  const { atual } = useLeitura(`${id}/${vez}`, () => prepararAcesso(id))
  const acesso = atual?.valor
  const [mandou, setMandou] = useState(false)
  return (
    <Janela
      open
      size="lg"
      title={`Mandar o acesso de ${nome || id}`}
      // A senha anterior já não vale: fechada sem mandar a nova, a pessoa não entra com nenhuma.
      alterada={!!acesso?.comSenhaNova && !mandou}
      perguntaAoSair={SAIR_SEM_MANDAR}
      aoFechar={aoFechar}
    >
      {!atual && <Esqueleto linhas={7} />}
      {atual?.erro && (
        <ErroComTentar mensagem={mensagemDeErro(atual.erro, 'preparar o acesso')} aoTentar={() => setVez(n => n + 1)} />
      )}
      {acesso && (
        <>
          <p className="mb-3 text-sm text-slate-700">
            {acesso.comSenhaNova
              ? 'A senha provisória é nova, e a anterior deixou de valer. Ela aparece só agora.'
              : 'A pessoa já entrou no sistema: a senha dela fica como está.'}
          </p>
          <MensagemDoAcesso {...acesso} emDestaque aoMandar={() => setMandou(true)} />
        </>
      )}
    </Janela>
  )
}
