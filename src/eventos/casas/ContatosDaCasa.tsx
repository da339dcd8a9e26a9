/*
 * Edits the list of people of a house without keeping any state: the list comes in through
 * contatos, and each addition, edit or removal builds a new array for aoMudar. The parent must
 * store that array and pass it back for the screen to follow. Rows are found by id, and the
 * warning about a missing number informs without preventing anything.
 */
import { Trash2, UserPlus } from 'lucide-react'
import type { ContatoDaCasa } from '@/cadastro/clienteDeEvento'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { contatoATrazer, novoContato, temDdd } from './formularioDoContratante'

interface Props {
  contatos: readonly ContatoDaCasa[]
  /**
   * Receives the complete new list, not just the person who changed.
   */
  aoMudar: (contatos: ContatoDaCasa[]) => void
  /** O contato principal do formulário. */
  contatoNome: string
  telefone: string
}

export function ContatosDaCasa({ contatos, aoMudar, contatoNome, telefone }: Props) {
  // Compares the main contact with the people already listed; when it returns nothing to bring in,
  // the first button is not drawn.
  const aTrazer = contatoATrazer({ contatoNome, telefone }, contatos)
  // Without dados it adds a blank person. The buttons call it through an arrow function so that
  // the click event is not taken as dados.
  const juntar = (dados?: Partial<ContatoDaCasa>) => aoMudar([...contatos, novoContato(dados)])
  return (
    <SubsecaoDoFormulario
      titulo="Pessoas da casa (WhatsApp)"
      descricao="Quem recebe o relatório da noite e a fatura. Só sai com os envios ligados em Administração → Conexão do WhatsApp."
      acoes={
        <>
          {aTrazer && (
            <Botao variante="escritorio" onClick={() => juntar(aTrazer.contato)}>
              {aTrazer.rotulo}
            </Botao>
          )}
          <Botao variante="escritorio" icone={<UserPlus aria-hidden size={16} />} onClick={() => juntar()}>
            Pessoa
          </Botao>
        </>
      }
    >
      {!contatos.length && <NotaDoFormulario>Ninguém ainda — a casa não recebe nada pelo WhatsApp.</NotaDoFormulario>}
      {contatos.map((pessoa, i) => {
        // Starts from the contatos of this render. Two calls in a row would both begin from the
        // same list and the second would undo the first, so fields that change together must go in
        // a single mudanca.
        const mudar = (mudanca: Partial<ContatoDaCasa>) =>
          aoMudar(contatos.map(c => (c.id === pessoa.id ? { ...c, ...mudanca } : c)))
        // Sets the rows apart in the accessible labels while the name is still blank: the second
        // row becomes "pessoa 2".
        const quem = pessoa.nome || `pessoa ${i + 1}`
        return (
          <div key={pessoa.id} className="flex flex-col gap-2 rounded-lg border border-slate-200 p-3">
            <div className="flex items-start gap-2">
              <GradeDoFormulario minimo="11rem" className="flex-1">
                <CampoTexto
                  aria-label={`Nome (${quem})`}
                  placeholder="Nome"
                  maxLength={120}
                  value={pessoa.nome}
                  aoMudar={nome => mudar({ nome })}
                />
                <CampoTexto
                  aria-label={`Papel de ${quem}`}
                  placeholder="Papel (ex.: Gerente)"
                  maxLength={80}
                  value={pessoa.papel}
                  aoMudar={papel => mudar({ papel })}
                />
                <CampoTexto
                  type="tel"
                  aria-label={`WhatsApp de ${quem}`}
                  placeholder="WhatsApp com DDD"
                  value={pessoa.whatsapp}
                  aoMudar={whatsapp => mudar({ whatsapp: mascaraDeTelefone(whatsapp) })}
                />
              </GradeDoFormulario>
              <BotaoIcone
                title="Tirar da lista"
                aria-label={`Tirar da lista: ${quem}`}
                onClick={() => aoMudar(contatos.filter(c => c.id !== pessoa.id))}
              >
                <Trash2 aria-hidden size={16} />
              </BotaoIcone>
            </div>
            <div className="flex flex-wrap gap-x-6">
              <LinhaDeMarcar checked={pessoa.recebeRelatorio} aoMudar={recebeRelatorio => mudar({ recebeRelatorio })}>
                Recebe o relatório da noite
              </LinhaDeMarcar>
              <LinhaDeMarcar checked={pessoa.recebeFatura} aoMudar={recebeFatura => mudar({ recebeFatura })}>
                Recebe a fatura
              </LinhaDeMarcar>
            </div>
            {(pessoa.recebeRelatorio || pessoa.recebeFatura) && !temDdd(pessoa.whatsapp) && (
              <AvisoEmLinha>Sem WhatsApp com DDD — não vai receber.</AvisoEmLinha>
            )}
          </div>
        )
      })}
    </SubsecaoDoFormulario>
  )
}
