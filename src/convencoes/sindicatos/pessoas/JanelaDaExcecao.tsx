/*
 * Collects one manual decision (an instrument, no union, or back to the rule), a start date and a
 * reason, and applies it to all the records received. The fields share a single form object, which
 * is validated when the main button is pressed. gravarAEscolha then translates the selected option
 * into the stored shape and calls gravarExcecaoManual.
 */
import { useState } from 'react'
import type { Funcionario } from '@/cadastro/tipos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { usuarioAtual } from '@/sessao/atual'
import { apagadaEm } from '../../instrumentos'
import { errosDaExcecao } from '../../regua/excecoes'
import type { Cadastros } from '../cadastros'
import { gravarExcecaoManual } from './gravarExcecaoManual'

/**
 * These two values share the select with instrument ids, so no instrument may have an id equal to
 * either. They are also kept out of the sorting, together with the empty option.
 */
const VOLTAR = '*voltar'
const SEM_SINDICATO = '*sem-sindicato'
const NOMES_A_VISTA = 8

interface Props {
  cadastros: Cadastros
  fichas: readonly Funcionario[]
  aoFechar: () => void
  /**
   * Called only after a successful save; the caller closes the window from it.
   */
  aoGravar: () => void
}

export function JanelaDaExcecao({ cadastros: { regua, hoje }, fichas, aoFechar, aoGravar }: Props) {
  const { gravar, gravando } = useGravacao()
  // The date starts at the hoje received with the cadastros, while escolha starts empty so that a
  // decision has to be made explicitly.
  const [form, setForm] = useState({ escolha: '', desde: hoje, motivo: '' })
  const { escolha, desde, motivo } = form
  // With 10 records, 8 names are listed and resto is 2, giving "e mais 2". With 8 or fewer it is
  // zero or negative and that ending is left out.
  const resto = fichas.length - NOMES_A_VISTA

  // Only the choice is checked here. The messages shown under the date and the reason come from
  // errosDaExcecao, which receives the whole form.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    escolha: !escolha && 'Escolha a convenção (ou "sem sindicato", ou "voltar à régua").',
    ...errosDaExcecao(form),
  }))

  async function gravarAEscolha() {
    // Both special options store a null instrument, and voltaARegua tells them apart: "*voltar"
    // gives null with true, "*sem-sindicato" gives null with false. An instrument id passes
    // through with false.
    const instrumentoId = escolha === VOLTAR || escolha === SEM_SINDICATO ? null : escolha
    return gravarExcecaoManual(fichas, {
      instrumentoId,
      voltaARegua: escolha === VOLTAR,
      desde,
      motivo,
      por: usuarioAtual()?.nome ?? null,
    })
  }

  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={`Exceção manual — ${fichas.length} pessoa(s)`}
      principal={{
        rotulo: 'Gravar a exceção',
        fazendo: 'Gravando…',
        gravando,
        // The chain stops at the first false value: form errors prevent the save, and a falsy
        // result from gravar leaves the window open with what was typed.
        aoClicar: async () => !cobrarErros() && (await gravar(gravarAEscolha)) && aoGravar(),
      }}
    >
      <div className="flex flex-col gap-4 text-sm text-slate-600">
        <p>
          A exceção vence a régua a partir da data, com o motivo escrito e quem decidiu (fica no histórico da ficha).
          Para encerrar uma exceção, escolha "voltar à régua".
        </p>
        <CampoForm label="Vale para estas pessoas" required error={erros.escolha}>
          <Selecao
            buscar
            ordenar={({ valor }) => !['', VOLTAR, SEM_SINDICATO].includes(valor)}
            value={escolha}
            aoEscolher={escolha => setForm({ ...form, escolha })}
          >
            <option value="">Escolha…</option>
            <option value={VOLTAR}>Voltar à régua (encerra a exceção)</option>
            <option value={SEM_SINDICATO}>Sem sindicato da categoria (o eSocial leva o CNPJ do MTE)</option>
            {regua.instrumentos.map(
              instrumento =>
                !apagadaEm(instrumento, hoje) && (
                  <option key={instrumento.id} value={instrumento.id}>
                    {instrumento.nome}
                  </option>
                ),
            )}
          </Selecao>
        </CampoForm>
        <CampoForm label="A partir de" required error={erros.desde}>
          <CampoData value={desde} aoMudar={desde => setForm({ ...form, desde })} />
        </CampoForm>
        <CampoForm label="Motivo (fica no histórico)" required error={erros.motivo}>
          <CaixaDeTexto
            value={motivo}
            placeholder="Ex.: parecer do jurídico de 20/11 — categoria diferenciada"
            aoMudar={motivo => setForm({ ...form, motivo })}
          />
        </CampoForm>
        <p>{`${fichas
          .slice(0, NOMES_A_VISTA)
          .map(({ nome }) => nome)
          .join(', ')}${resto > 0 ? ` e mais ${resto}` : ''}.`}</p>
      </div>
    </Janela>
  )
}
