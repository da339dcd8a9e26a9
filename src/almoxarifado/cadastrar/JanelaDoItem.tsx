/*
 * Opens the form that registers or edits a stock item and saves it with its photos. The text
 * fields live in one draft and the photos in a separate list, and both count when deciding whether
 * something changed. Saving validates first, then runs salvarItem inside gravar, which reports
 * back through aoGuardar what is already stored. That record is kept in a ref, so saving again
 * after a failure resumes from there and does not start over.
 */
import { useEffect, useRef, useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { CONSULTA_OFICIAL_DO_CA } from '../saldos/certificado'
import { tamanhosComSaldo } from '../saldos/quemGrava'
import { categoriasDoAlmox, DIAS_DO_EMPRESTIMO, NATUREZAS_DO_ITEM } from '../saldos/vocabulario'
import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'
import { camposDeTexto } from './camposDeTexto'
import { FotosDoItem } from './FotosDoItem'
import { dadosDoItem, type FormularioDoItem, formularioDoItem, validarItem } from './formularioDoItem'
import { GradeDeTamanhos } from './GradeDeTamanhos'
import { CamposDoCa, EstoqueECompra } from './SecoesDoItem'
import { type FotoDoItem, type ItemGuardado, salvarItem } from './salvarItem'

const UNIDADES = ['un', 'par', 'kit', 'caixa', 'pacote', 'rolo', 'fardo', 'resma', 'frasco', 'galão', 'L', 'kg', 'm']

interface Props {
  /** Nulo para cadastrar um. */
  item: ItemDoAlmoxarifado | null
  cadastro: CadastroDoAlmox
  aoFechar: () => void
}

/**
 * Passes the item through the form and back, so the stored version is expressed the way
 * dadosDoItem writes it and not as the raw record. The photos are joined separately, as an empty
 * list when the item has none.
 */
const jaGuardado = (item: ItemDoAlmoxarifado): ItemGuardado => ({
  id: item.id,
  como: { ...dadosDoItem(formularioDoItem(item)), fotos: item.fotos ?? [] },
})

export function JanelaDoItem({ item, cadastro, aoFechar }: Props) {
  const { form, mudar, alterado } = useRascunho(() => formularioDoItem(item))
  // Photos already stored carry just a url; the ones prepared in this window also carry imagem.
  // That difference tells further down which URLs are previews to be released.
  const [fotos, setFotos] = useState<readonly FotoDoItem[]>(() => (item?.fotos ?? []).map(url => ({ url })))
  // Blocks the save button while photos are being shrunk; otherwise the item could be saved
  // without the ones still on the way.
  const [preparando, setPreparando] = useState(false)
  const [passo, setPasso] = useState('')
  // What is known to be stored: the item being edited, or null for a new one until aoGuardar fills
  // it in. As a ref, it gives the error sentence and the next attempt its latest value without
  // waiting for a render.
  const guardado = useRef(item && jaGuardado(item))
  const { gravar, gravando } = useGravacao({
    // A new item with guardado filled means that the registration went through and a later step
    // failed, so the sentence must not suggest that nothing was saved.
    frase: erro =>
      !item && guardado.current
        ? `O item foi cadastrado, mas não consegui terminar: ${motivoDoErro(erro)}. Salve de novo para tentar o que faltou.`
        : `Não consegui gravar: ${motivoDoErro(erro)}`,
  })
  // The id comes from the ref and not from item, so that after a half-finished registration the
  // validation is told which of the listed items is this one. A new item passes no sizes with
  // stock.
  const validar = () =>
    validarItem(form, {
      outros: cadastro.itens,
      idAtual: guardado.current?.id,
      tamanhosComSaldo: item ? tamanhosComSaldo(cadastro.saldos.get(item.id)) : [],
    })
  const { erros, cobrarErros } = useErrosDoFormulario(() => validar().erros)

  // As prévias vivem enquanto o formulário está aberto.
  const previas = useRef(new Set<string>())
  // Runs on each render, and the Set makes repeats harmless. A preview stays in it after its photo
  // leaves the list, so that one is released too.
  for (const { url, imagem } of fotos) if (imagem) previas.current.add(url)
  useEffect(() => {
    // The effect runs on mount, but this is the same Set that later renders add to, so the cleanup
    // sees every preview created in the meantime.
    const criadas = previas.current
    return () => {
      for (const url of criadas) URL.revokeObjectURL(url)
    }
  }, [])

  // Shows pending errors and stops, or saves. The draft is validated again to obtain dados, since
  // cobrarErros only answers whether there is something to correct.
  async function salvar() {
    if (cobrarErros()) return
    const { dados } = validar()
    if (!dados) return
    const feito = await gravar(async () => {
      try {
        await salvarItem({
          guardado: guardado.current,
          dados,
          fotos,
          aoAndar: setPasso,
          // Stores the new baseline and the photo list together. If a later step fails, the next
          // attempt starts with the id and the photos that salvarItem has already reported, so it
          // does not register a second item.
          aoGuardar(novo, enviadas) {
            guardado.current = novo
            setFotos(enviadas)
          },
        })
      } finally {
        // Cleared on failure as well; otherwise the button would go on showing the step where the
        // save stopped.
        setPasso('')
      }
      return item ? 'Item atualizado.' : 'Item cadastrado.'
    })
    // Without a result the window stays open and the draft is still there to be saved again.
    if (feito) aoFechar()
  }

  // Merges over the latest draft instead of the one from this render, so two changes in a row do
  // not undo each other.
  const trocar = (campos: Partial<FormularioDoItem>) => mudar(atual => ({ ...atual, ...campos }))
  const { texto, numero } = camposDeTexto(form, trocar)
  // Order counts, because the first photo is the one shown in lists: swapping 'a' and 'b' compares
  // "b,a" with "a,b" and marks the form as changed.
  const fotosMudaram = fotos.map(({ url }) => url).join() !== (item?.fotos ?? []).join()
  // Beyond the two categories, the section stays while the form still yields epi data. Changing
  // the category therefore does not hide certificate fields that are filled in and would be saved.
  const temEpi = form.categoria === 'epi' || form.categoria === 'uniforme' || !!dadosDoItem(form).epi
  // An item whose unit is not in the list, say 'balde', gets it appended, so the select can show
  // its current value. The Set avoids repeating a known unit and the filter drops the empty one.
  const unidades = [...new Set([...UNIDADES, form.unidade])].filter(Boolean)

  return (
    <FormularioEmJanela
      tipo={item ? 'Item do almoxarifado' : undefined}
      titulo={item ? item.nome : 'Novo item'}
      alterada={alterado || fotosMudaram}
      aoFechar={aoFechar}
      secoes={[
        { id: 'identificacao', titulo: 'Identificação' },
        { id: 'tamanhos', titulo: 'Tamanhos' },
        ...(temEpi ? [{ id: 'epi', titulo: 'EPI' }] : []),
        { id: 'fotos', titulo: 'Fotos' },
        { id: 'compra', titulo: 'Estoque e compra' },
      ]}
      principal={{
        rotulo: item ? 'Salvar' : 'Cadastrar',
        fazendo: passo || undefined,
        gravando,
        disabled: preparando,
        aoClicar: salvar,
      }}
    >
      {Object.values(erros).some(Boolean) && (
        <NotaDoFormulario tom="erro">Confira os campos marcados em vermelho.</NotaDoFormulario>
      )}
      <SecaoDoFormulario id="identificacao" titulo="Identificação">
        <GradeDoFormulario>
          <CampoForm label="Nome" required error={erros.nome} className={CAMPO_INTEIRO}>
            <CampoTexto {...texto('nome', 200)} />
          </CampoForm>
          <CampoForm label="Código" error={erros.codigo}>
            <CampoTexto {...texto('codigo', 60)} />
          </CampoForm>
          <CampoForm label="Código de barras" error={erros.codigoBarras} hint="O da embalagem, para achar pelo leitor.">
            <CampoTexto {...texto('codigoBarras', 60)} />
          </CampoForm>
          <CampoForm label="Categoria" required error={erros.categoria}>
            <Selecao
              value={form.categoria}
              opcoes={categoriasDoAlmox}
              aoEscolher={categoria => trocar({ categoria })}
            />
          </CampoForm>
          <CampoForm label="Natureza" required error={erros.natureza}>
            <Selecao value={form.natureza} opcoes={NATUREZAS_DO_ITEM} aoEscolher={natureza => trocar({ natureza })} />
          </CampoForm>
          <CampoForm label="Unidade" required error={erros.unidade}>
            <Selecao value={form.unidade} opcoes={unidades} aoEscolher={unidade => trocar({ unidade })} />
          </CampoForm>
          {form.natureza === 'emprestimo' && (
            <CampoForm
              label="Volta em (dias)"
              error={erros.devolucaoDias}
              hint={`Em branco, ${DIAS_DO_EMPRESTIMO} dias depois da entrega.`}
            >
              <CampoTexto {...numero('devolucaoDias')} />
            </CampoForm>
          )}
          <CampoForm label="Marca">
            <CampoTexto {...texto('marca')} />
          </CampoForm>
          <CampoForm label="Descrição" className={CAMPO_INTEIRO}>
            <CaixaDeTexto rows={2} {...texto('descricao', 1000)} />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <SecaoDoFormulario
        id="tamanhos"
        titulo="Tamanhos"
        descricao="Cada tamanho tem o seu saldo. Sem nenhum, o saldo é um só."
      >
        <GrupoForm label="Grade" error={erros.grade}>
          <GradeDeTamanhos grade={form.grade} mudar={grade => trocar({ grade })} />
        </GrupoForm>
      </SecaoDoFormulario>
      {temEpi && (
        <SecaoDoFormulario
          id="epi"
          titulo="EPI"
          descricao={
            <>
              O certificado de aprovação, como está na{' '}
              <a href={CONSULTA_OFICIAL_DO_CA} target="_blank" rel="noreferrer" className="text-marca-700 underline">
                consulta oficial
              </a>
              . Vai para a ficha de quem recebe.
            </>
          }
        >
          <CamposDoCa form={form} trocar={trocar} erros={erros} />
        </SecaoDoFormulario>
      )}
      <SecaoDoFormulario id="fotos" titulo="Fotos" descricao="A primeira aparece nas listas.">
        <FotosDoItem
          fotos={fotos}
          mudar={setFotos}
          preparando={preparando}
          aoPreparar={setPreparando}
          disabled={gravando}
        />
      </SecaoDoFormulario>
      <SecaoDoFormulario
        id="compra"
        titulo="Estoque e compra"
        descricao="Com o mínimo, o item aparece quando é hora de repor."
      >
        <EstoqueECompra form={form} trocar={trocar} erros={erros} />
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
