/*
 * Draws one text box per sector for the house's own guidance to the AI. It keeps no state: the
 * text comes from priv, each keystroke goes out through mudarPriv, and the save bar of
 * GestorIaPage does the storing.
 */
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { SETORES } from '../setores'
import { type ConfigPrivadaDoGestor, LIMITE_DAS_ORIENTACOES } from './configDoGestor'
import type { MudarPriv } from './useAjustesDoGestor'

interface Props {
  setores: typeof SETORES
  /**
   * Must hold a string for each sector listed, because the character counter reads its length
   * without a guard.
   */
  priv: ConfigPrivadaDoGestor
  mudarPriv: MudarPriv
}

/**
 * Each change sends a fresh copy of the whole orientacoes object with one key replaced. Sending
 * only { [id]: texto } would leave the other sectors' texts out of the new value.
 */
export const AbaOrientacoes = ({ setores, priv: { orientacoes }, mudarPriv }: Props) => (
  <>
    <NotaDoFormulario>
      As "nossas orientações do dia a dia": o que a casa quer que o gestor leve em conta ("a cobrança de cliente é até o
      dia 10", "prioridade é o posto X"). Vai para a IA como CONTEXTO — nunca muda número, réguas ou a quem cobrar.
      Dentro do sistema, só o Admin vê este texto.
    </NotaDoFormulario>
    <NotaDoFormulario tom="atencao">
      Atenção: o texto é enviado à IA (Anthropic) a cada relatório. Não escreva nome de pessoa, CPF, salário nem dado de
      saúde. CPF, CNPJ, e-mail e telefone são tirados antes de sair; nome não dá para reconhecer com segurança.
    </NotaDoFormulario>
    <div className="grid gap-4 lg:grid-cols-2">
      {setores.map(({ id, nome }) => (
        <SecaoDaPagina key={id}>
          <h3 className="mb-2 text-sm font-semibold text-slate-900">{nome}</h3>
          <CaixaDeTexto
            rows={4}
            maxLength={LIMITE_DAS_ORIENTACOES}
            aria-label={`Orientações da casa — ${nome}`}
            value={orientacoes[id]}
            aoMudar={texto => mudarPriv({ orientacoes: { ...orientacoes, [id]: texto } })}
          />
          <p className="mt-1 text-right text-xs text-slate-600 tabular-nums">
            {orientacoes[id].length}/{LIMITE_DAS_ORIENTACOES}
          </p>
        </SecaoDaPagina>
      ))}
    </div>
  </>
)
