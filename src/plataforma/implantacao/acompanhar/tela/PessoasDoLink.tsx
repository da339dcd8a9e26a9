/*
 * Shows the people attached to one link, lets them be edited, removed or made the one who gets the
 * reminders, and sets who can receive the access code. The list and the mode are read from `link`
 * on each render, so the component itself holds just the row being edited and the last error.
 * Removal, promotion and mode changes go through `mudar`, which checks them locally before calling
 * the server. When `fechada` is true, the menus, the new-person form and the mode cards are not
 * rendered.
 */
import { useState } from 'react'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { LinkDaImplantacao } from '../../colecoes'
import { nomeDaPessoa, type PessoaDoLink, pessoasDoLink } from '../pessoasDoLink'
import { FormularioDaPessoa } from './FormularioDaPessoa'
import { NovaPessoa } from './NovaPessoa'
import { usePessoasDoLink } from './usePessoasDoLink'

/**
 * `valor` is what travels to the server as `modo`, while the other two are text for the card. `as
 * const` keeps the literals 'lista' and 'qualquer' in the type instead of widening them to string.
 */
const MODOS = [
  {
    valor: 'lista',
    titulo: 'Só quem está na lista',
    ajuda: 'As áreas com CPF, salário ou saldo só abrem com um código mandado a estes e-mails.',
  },
  { valor: 'qualquer', titulo: 'Quem tiver o link', ajuda: 'O código vai para o e-mail que a pessoa disser.' },
] as const

/**
 * Resolves to the answer given in the dialog. The `email` is taken out for the conditions below
 * and put back for `nomeDaPessoa`, which may need it to name someone.
 */
function confirmarSaida({ email, responsavel, ...pessoa }: PessoaDoLink, modo: string): Promise<boolean> {
  // A condition that fails leaves a falsy entry, which `filter(Boolean)` removes before the join.
  // The person responsible, with an e-mail and in mode 'lista', gets three sentences; someone with
  // neither gets just the last one. In mode 'qualquer' the loss of access is not mentioned,
  // because there the code does not depend on being in the list.
  const frases = [
    email && modo !== 'qualquer' && 'Ela deixa de abrir as áreas com CPF e saldo na hora.',
    responsavel && 'É a responsável: ninguém recebe os lembretes até você escolher outra.',
    'O que ela já respondeu continua guardado.',
  ]
  return pedirConfirmacao({
    titulo: `Remover ${nomeDaPessoa({ ...pessoa, email }, 'esta pessoa')}?`,
    tom: 'perigo',
    mensagem: frases.filter(Boolean).join(' '),
    confirmar: 'Remover',
  })
}

export function PessoasDoLink({ link, fechada }: { link: LinkDaImplantacao; fechada: boolean }) {
  // The `chave` of the row shown as a form, or an empty string for none. One string means that at
  // most one row is in edit at a time.
  const [editando, setEditando] = useState('')
  const [erro, setErro] = useState('')
  // Passing `setErro` here is what sends refusals to the alert at the top of the list.
  const { mudar } = usePessoasDoLink(link, setErro)
  const pessoas = pessoasDoLink(link)
  const { modo } = link.acessoDoCodigo

  // Nothing is sent if the confirmation is declined. The success sentence is built from the
  // `pessoa` captured by the click, so it can still name the person once they have left the link.
  async function remover(pessoa: PessoaDoLink) {
    if (await confirmarSaida(pessoa, modo))
      await mudar({ op: 'remover', chave: pessoa.chave }, `${nomeDaPessoa(pessoa, 'A pessoa')} saiu da lista.`)
  }
  // The person is identified by `chave`, not by name or e-mail. The menu offers this to those who
  // are not yet responsible, so choosing a new one is the way to replace the current one.
  const promover = (pessoa: PessoaDoLink) =>
    mudar(
      { op: 'responsavel', chave: pessoa.chave },
      `${nomeDaPessoa(pessoa, 'A pessoa')} passa a receber os lembretes.`,
    )

  return (
    <div className="flex flex-col gap-4">
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      {pessoas.length > 0 && (
        <ul aria-label="Pessoas do link" className="divide-y divide-slate-200 rounded-md border border-slate-200 px-3">
          {pessoas.map(pessoa => (
            <li key={pessoa.chave}>
              {editando === pessoa.chave ? (
                <FormularioDaPessoa link={link} pessoa={pessoa} aoFechar={() => setEditando('')} />
              ) : (
                <div className="flex items-center gap-3 py-1.5">
                  <div className="min-w-0 flex-1 text-sm">
                    <span className="font-medium text-slate-900">{pessoa.nome || pessoa.email || pessoa.whatsapp}</span>{' '}
                    {pessoa.responsavel && (
                      <Selo semPonto tom="info">
                        Recebe os lembretes
                      </Selo>
                    )}
                    <span className="block truncate text-slate-600">
                      {[pessoa.nome && pessoa.email, mascaraDeTelefone(pessoa.whatsapp)].filter(Boolean).join(' · ')}
                    </span>
                  </div>
                  {!fechada && (
                    <MenuDeAcoes
                      variante="fantasma"
                      rotuloAcessivel={`Ações de ${nomeDaPessoa(pessoa, 'quem responde')}`}
                      itens={[
                        { id: 'editar', rotulo: 'Editar', aoClicar: () => setEditando(pessoa.chave) },
                        ...(pessoa.responsavel
                          ? []
                          : [
                              {
                                id: 'responsavel',
                                rotulo: 'Mandar os lembretes a ela',
                                // `void` drops the promise, since the click has no use for the
                                // boolean that `mudar` resolves to.
                                aoClicar: () => void promover(pessoa),
                              },
                            ]),
                        { id: 'remover', rotulo: 'Remover', perigo: true, aoClicar: () => void remover(pessoa) },
                      ]}
                    />
                  )}
                </div>
              )}
            </li>
          ))}
        </ul>
      )}
      {!fechada && (
        <>
          <NovaPessoa link={link} />
          <CartoesDeOpcao
            rotulo="Quem recebe o código das áreas protegidas"
            valor={modo}
            opcoes={MODOS}
            aoMudar={novo =>
              void mudar(
                { op: 'modo', modo: novo },
                novo === 'lista' ? 'O código só vai para quem está na lista.' : 'O código vai para quem tiver o link.',
              )
            }
          />
        </>
      )}
    </div>
  )
}
