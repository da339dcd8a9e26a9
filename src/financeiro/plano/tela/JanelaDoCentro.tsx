/*
 * Window for creating or editing a cost centre. The form starts from the centre received, with a
 * suggested code when it is new, and is checked against the other centres before saving. On save
 * the form becomes a record, which goes to salvarCentro along with the centre as it was when the
 * window opened. The choices of parent and person in charge are adjusted so that values the record
 * already has remain selectable.
 */
import { useState } from 'react'
import { useEquipe } from '@/cadastro/clientes/useEquipe'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { porCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { motivoDoErro } from '@/sessao/erros/frases'
import { type CentroDeCusto, centroAtivo, TIPO_DE_CENTRO_POR_ID, TIPOS_DE_CENTRO } from '../centrosDeCusto'
import {
  conferirCentro,
  type FormularioDoCentro,
  formularioDoCentro,
  proximoCodigoDoCentro,
  registroDoCentro,
} from '../formularioDoCentro'
import { salvarCentro } from '../gravarCentros'

interface Props {
  /** Sem `id`, é novo. */
  centro: Partial<CentroDeCusto>
  centros: readonly CentroDeCusto[]
  aoFechar: () => void
}

const frase = (falha: unknown) => `Não consegui salvar: ${motivoDoErro(falha)}.`

export function JanelaDoCentro({ centro, centros, aoFechar }: Props) {
  const { gravar, gravando } = useGravacao({ frase })
  const equipe = useEquipe()
  // Only a centre without an id gets a suggested code, worked out for the parent it was opened
  // with. An existing one keeps its own code.
  const [form, setForm] = useState(() =>
    formularioDoCentro(centro.id ? centro : { ...centro, codigo: proximoCodigoDoCentro(centros, centro.paiId) }),
  )
  // Gives a field its value and its change handler, so spreading the result is enough to bind it.
  // The parent field doesn't use it, because changing the parent may also change the code.
  const ligar = (campo: keyof FormularioDoCentro) => ({
    value: form[campo],
    onChange: ({ target }: { target: { value: string } }) => setForm({ ...form, [campo]: target.value }),
  })
  // Someone who has left the team is put back in the list with the name stored in the centre.
  // Otherwise the field could not show them, and saving would find no name for the uid.
  const saiuDaEquipe = centro.responsavelUid && !equipe.some(({ id }) => id === centro.responsavelUid)
  const responsaveis = saiuDaEquipe
    ? [...equipe, { id: centro.responsavelUid!, nome: centro.responsavelNome ?? '' }]
    : equipe
  // Only centres without a parent are offered, which keeps the tree at two levels, and never the
  // centre itself. An archived one appears just while it is the parent selected in the form.
  const deCima = centros.filter(um => !um.paiId && um.id !== centro.id && (centroAtivo(um) || um.id === form.paiId))

  // The code follows the new parent only while it still equals the suggestion for the old one, so
  // a code typed by the user is kept. The comparison uses form.paiId and must come before setForm
  // replaces it. On an existing centre the code never changes here.
  function mudarDePai(paiId: string) {
    const eraSugestao = !centro.id && form.codigo === proximoCodigoDoCentro(centros, form.paiId)
    setForm({ ...form, paiId, ...(eraSugestao && { codigo: proximoCodigoDoCentro(centros, paiId) }) })
  }

  const { erros, cobrarErros } = useErrosDoFormulario(() => porCampo(conferirCentro(form, centros, centro.id)))

  // With nobody chosen, find gives undefined and the record is built without a name. The window
  // closes only if gravar reports success.
  async function salvar() {
    if (cobrarErros()) return
    const responsavel = responsaveis.find(({ id }) => id === form.responsavelUid)
    if (await gravar(() => salvarCentro(registroDoCentro(form, responsavel?.nome), centro))) aoFechar()
  }

  return (
    <Janela
      open
      title={centro.id ? 'Editar o centro de custo' : 'Novo centro de custo'}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <GradeDoFormulario minimo="12rem">
        <CampoForm label="Nome" required error={erros.nome} className={CAMPO_INTEIRO}>
          <CampoTexto autoFocus {...ligar('nome')} />
        </CampoForm>
        <CampoForm label="Dentro de" error={erros.paiId}>
          <Selecao ordenar value={form.paiId} aoEscolher={mudarDePai} vazio="Nenhum" opcoes={deCima} />
        </CampoForm>
        <CampoForm label="Código" error={erros.codigo}>
          <CampoTexto {...ligar('codigo')} />
        </CampoForm>
        <CampoForm label="Tipo" hint={TIPO_DE_CENTRO_POR_ID.get(form.tipo)?.ajuda}>
          <Selecao {...ligar('tipo')} vazio="Sem tipo" opcoes={TIPOS_DE_CENTRO} />
        </CampoForm>
        <CampoForm label="Responsável">
          <Selecao ordenar {...ligar('responsavelUid')} vazio="Ninguém" opcoes={responsaveis} />
        </CampoForm>
        <CampoForm label="Descrição" error={erros.descricao} className={CAMPO_INTEIRO}>
          <CaixaDeTexto {...ligar('descricao')} />
        </CampoForm>
      </GradeDoFormulario>
    </Janela>
  )
}
