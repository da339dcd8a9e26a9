/*
 * Takes the recipients' spreadsheet as text, from a CSV file or pasted into the box, and reports
 * how it was read. Both ways call the same aoMudar, so the latest one replaces the whole text.
 * Parsing happens outside: the count and the problems come in as props, and they are shown only
 * once the text is more than blank space.
 */
import { quantidadeComNome } from '@/data/calendario/textos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { EscolhaDoCsv } from '../contatos/EscolhaDoCsv'
import { LinhasQueNaoEntraram } from '../contatos/LinhasQueNaoEntraram'
import type { ProblemaDaPlanilha } from '../contatos/planilhaDeContatos'

interface Props {
  texto: string
  aoMudar: (texto: string) => void
  problemas: readonly ProblemaDaPlanilha[]
  /** Quantas pessoas se leram. */
  linhas: number
  /** O que só a planilha sabe de cada pessoa. */
  livres: readonly string[]
}

export function PlanilhaDeDestinatarios({ texto, aoMudar, problemas, linhas, livres }: Props) {
  // Header and example must list the columns in the same order, as together they form the
  // placeholder. With livres as ['valor', 'cidade'], the header is
  // nome;email;celular;cpf;valor;cidade.
  const cabecalho = ['nome', 'email', 'celular', 'cpf', ...livres].join(';')
  // The empty fourth item keeps the place of the optional cpf, so the free columns still line up
  // under their names.
  const exemplo = ['Marta Reis', 'marta@exemplo.com.br', '21987654321', '', ...livres.map(() => '…')].join(';')
  return (
    <div className="flex flex-col gap-3">
      <NotaDoFormulario>
        Colunas: <b>nome</b> e <b>email</b> e/ou <b>celular</b>; <b>cpf</b> opcional
        {livres.length > 0 && ' — e, por pessoa, as variáveis do modelo: '}
        {livres.map((campo, i) => (
          <span key={campo}>
            {i > 0 && ', '}
            <code>{campo}</code>
          </span>
        ))}
        . Quem tiver CPF de colaborador vai pela ficha.
      </NotaDoFormulario>
      <EscolhaDoCsv aoLer={aoMudar} />
      <CampoForm label="Ou cole aqui">
        <CaixaDeTexto
          rows={7}
          className="font-mono"
          placeholder={`${cabecalho}\n${exemplo}`}
          value={texto}
          aoMudar={aoMudar}
        />
      </CampoForm>
      {texto.trim() && (
        <>
          <p role="status" className="text-sm text-slate-700">
            {`${quantidadeComNome(linhas, 'pessoa lida', 'pessoas lidas')}.`}
          </p>
          <LinhasQueNaoEntraram problemas={problemas} />
        </>
      )}
    </div>
  )
}
