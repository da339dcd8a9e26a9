/*
 * Shows the dialog that creates or edits a venue. A draft built from the given record holds the
 * form, and each input merges its change into it; pasted coordinates and clicks on the map both
 * end up in the same `geo` field. Saving checks the draft, turns it into a record with
 * `casaParaGravar`, then edits the existing venue or adds a new one. The dialog closes itself only
 * after a write that succeeded.
 */
import { useState } from 'react'
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { MapaCerca } from '@/escalas/cerca/MapaCerca'
import type { LocalDeEvento } from '../tipos'
import { casaParaGravar, coordenadasColadas, errosDaCasa, formularioDaCasa } from './formularioDaCasa'

interface Props {
  /** Nula num cadastro novo. */
  casa: LocalDeEvento | null
  clientes: readonly ClienteDeEvento[]
  aoFechar: () => void
}

export function JanelaDaCasa({ casa, clientes, aoFechar }: Props) {
  // Besides the live `form`, the draft gives back `salvo`, which `salvar` needs as the "before"
  // side of an edit.
  const { form, mudar, salvo, alterado } = useRascunho(() => formularioDaCasa(casa))
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaCasa(form))
  const { gravar, gravando } = useGravacao({ frase: () => 'Erro ao salvar o local.' })
  // The pasted text stays out of the draft because only the coordinates read from it are stored.
  const [coladas, setColadas] = useState('')
  // Builds on the `antes` that `mudar` supplies, not on the `form` of this render, so changing one
  // field keeps the others as they are.
  const campo = (mudanca: Partial<typeof form>) => mudar(antes => ({ ...antes, ...mudanca }))
  // A blank box is not an error; only text without a valid pair of coordinates is.
  const naoSeLe = coladas.trim() !== '' && !coordenadasColadas(coladas, form.geo)

  function colar(texto: string) {
    setColadas(texto)
    // The current fence goes along so that moving the point keeps its radius and blocking choice.
    // Unreadable text gives null and leaves the fence already in the draft untouched.
    const geo = coordenadasColadas(texto, form.geo)
    if (geo) campo({ geo })
  }

  async function salvar() {
    if (cobrarErros()) return
    const agora = casaParaGravar(form, clientes)
    const feito = await gravar(async () => {
      // Both sides pass through `casaParaGravar`, so trimming and defaults apply equally and do
      // not show up as differences between them.
      if (casa) await gravarEdicao('eventos_locais', casa.id, casaParaGravar(salvo, clientes), agora)
      else await addItem('eventos_locais', agora)
      // Looks at the converted record, not at the form: a fence at 0, 0 becomes null on the way,
      // and the message must tell what was really stored.
      return agora.geo ? 'Local salvo com cerca de GPS.' : 'Local salvo — SEM cerca (o check-in não valida posição).'
    })
    // On a failed write the dialog stays open, and the draft with it.
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      size="lg"
      title={casa?.nome || 'Nova casa'}
      alterada={alterado}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <GradeDoFormulario>
          <CampoForm label="Nome" required error={erros.nome} className={CAMPO_INTEIRO}>
            <CampoTexto maxLength={120} value={form.nome} aoMudar={nome => campo({ nome })} />
          </CampoForm>
          <CampoForm label="Endereço" className={CAMPO_INTEIRO}>
            <CampoTexto maxLength={240} value={form.endereco} aoMudar={endereco => campo({ endereco })} />
          </CampoForm>
          <CampoForm label="Contratante">
            <Selecao
              value={form.clienteId}
              vazio="Sem contratante"
              opcoes={clientes}
              ordenar
              aoEscolher={clienteId => campo({ clienteId })}
            />
          </CampoForm>
          <CampoForm label="Situação">
            <Selecao value={form.status} opcoes={['Ativo', 'Inativo']} aoEscolher={status => campo({ status })} />
          </CampoForm>
          <CampoForm label="Contato no local">
            <CampoTexto maxLength={120} value={form.contatoNome} aoMudar={contatoNome => campo({ contatoNome })} />
          </CampoForm>
          <CampoForm label="Telefone do contato">
            <CampoTexto
              type="tel"
              value={form.contatoTelefone}
              aoMudar={telefone => campo({ contatoTelefone: mascaraDeTelefone(telefone) })}
            />
          </CampoForm>
        </GradeDoFormulario>
        <CampoForm
          label="Coordenadas copiadas de um mapa"
          error={naoSeLe && 'Não achei duas coordenadas neste texto. Cole como "-22,97012; -43,18244".'}
          hint="Ou clique no mapa onde fica a porta."
        >
          <CampoTexto inputMode="text" placeholder="-22.97012, -43.18244" value={coladas} aoMudar={colar} />
        </CampoForm>
        <MapaCerca cerca={form.geo} aoMudar={geo => campo({ geo })} sugestao={form.endereco} altura={300} />
      </div>
    </Janela>
  )
}
