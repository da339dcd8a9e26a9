/*
 * Collects a field expense with photos of its receipt and sends it to the financeiro. All fields
 * live in one state object, changed by partial updates; photos are compressed as they are chosen
 * and held there as strings. Validation sees only the number of photos, while sending passes them
 * separately from the other fields.
 */
import { Camera, X } from 'lucide-react'
import { useRef, useState } from 'react'
import { comprimirFoto } from '@/data/aparelho/fotos'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { hoje } from '@/data/calendario/fuso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Ator } from '@/sessao/permissoes/ator'
import { errosDaDespesaCampo, TIPOS_DE_DESPESA_DE_CAMPO, tipoDaDespesaCampo } from './despesaCampo'
import { enviarDespesaCampo } from './enviarDespesaCampo'

const MAXIMO_DE_FOTOS = 4
/** Um cupom fiscal ainda se lê, e a foto cabe num registro. */
const LADO_DA_FOTO = 1280

/**
 * Holds no photos itself: each addition or removal hands the parent a new array, and the parent's
 * state comes back as `fotos`.
 */
function Comprovantes({ fotos, aoMudar }: { fotos: string[]; aoMudar: (fotos: string[]) => void }) {
  const notify = useToast()
  const seletor = useRef<HTMLInputElement>(null)
  // Only as many files as still fit are taken: with 2 photos held and 5 chosen, the first 2 are
  // compressed and the rest dropped. `Promise.all` makes it all or nothing, so one unreadable file
  // adds none and gives a single message. The Set removes identical photos, which also matters
  // because each string serves as its React key.
  const juntar = (arquivos: File[]) =>
    Promise.all(arquivos.slice(0, MAXIMO_DE_FOTOS - fotos.length).map(uma => comprimirFoto(uma, LADO_DA_FOTO))).then(
      novas => aoMudar([...new Set([...fotos, ...novas])]),
      erro => notify(mensagemDeErro(erro, 'ler a foto'), 'error'),
    )
  return (
    <div className="flex flex-col gap-2">
      {fotos.length > 0 && (
        <ul className="grid grid-cols-2 gap-2 sm:grid-cols-4">
          {fotos.map((foto, i) => (
            <li key={foto} className="relative">
              <img src={foto} alt={`Comprovante ${i + 1}`} className="h-28 w-full rounded-md object-cover" />
              <BotaoIcone
                title={`Tirar a foto ${i + 1}`}
                className="absolute top-1 right-1 bg-white"
                onClick={() => aoMudar(fotos.toSpliced(i, 1))}
              >
                <X aria-hidden size={16} />
              </BotaoIcone>
            </li>
          ))}
        </ul>
      )}
      <SeletorDeArquivo ref={seletor} accept="image/*" multiple aria-label="Foto do comprovante" aoEscolher={juntar} />
      <Botao
        variante="secundario"
        icone={<Camera aria-hidden size={16} />}
        disabled={fotos.length >= MAXIMO_DE_FOTOS}
        onClick={() => seletor.current?.click()}
      >
        {fotos.length ? 'Mais uma foto' : 'Fotografar o comprovante'}
      </Botao>
    </div>
  )
}

/**
 * A function rather than a constant, so the day is worked out at each reset and a form left open
 * overnight does not keep yesterday's date. `tipo` and `postoId` are left out on purpose of the
 * reset: they keep their values after a send.
 */
const emBranco = () => ({ valorCentavos: 0, descricao: '', data: hoje(), fotos: [] as string[] })

export function FormularioDoGasto({ ator }: { ator: Ator }) {
  const { gravar, gravando } = useGravacao()
  const { data: postos } = usePostosVisiveis()
  // The initializer runs only on mount; later resets go through `mudar`.
  const [form, setForm] = useState(() => ({ ...emBranco(), tipo: 'combustivel', postoId: '' }))
  // Merges into the latest state, so two changes made before a render do not overwrite each other.
  const mudar = (mudanca: Partial<typeof form>) => setForm(atual => ({ ...atual, ...mudanca }))
  const { ajuda, pedePosto } = tipoDaDespesaCampo(form.tipo)

  const { fotos, ...gasto } = form
  // Gets the photo count in place of the images, which is all the check is given to judge them by.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaDespesaCampo({ ...gasto, qtdFotos: fotos.length }))

  async function enviar() {
    // A posto chosen earlier stays in the form when the type changes to one that does not ask for
    // it, so it is looked up only if the current type does.
    const posto = pedePosto ? postos.find(({ id }) => id === form.postoId) : undefined
    const quemEOnde = { porUid: ator.uid, porNome: ator.nome, postoId: posto?.id, postoNome: posto?.nome }
    // `quemEOnde` is spread last so that its `postoId`, possibly undefined, replaces the one kept
    // in the form.
    const feito = await enviarDespesaCampo({ ...gasto, ...quemEOnde }, fotos)
    // Reached only if sending did not throw, so after a failure what was typed and photographed is
    // still there to retry.
    mudar(emBranco())
    return feito
  }

  // The fieldset disables its controls while saving, which prevents a second send. On the button,
  // a truthy `cobrarErros()` stops the chain, so `gravar` runs only for a form without errors.
  return (
    <fieldset disabled={gravando} className="cartao flex min-w-0 flex-col gap-4">
      <CampoForm label="Tipo de gasto" hint={ajuda}>
        <Selecao value={form.tipo} aoEscolher={tipo => mudar({ tipo })} opcoes={TIPOS_DE_DESPESA_DE_CAMPO} />
      </CampoForm>
      <div className="grid gap-4 sm:grid-cols-2">
        <CampoForm label="Valor" required error={erros.valorCentavos}>
          <CampoDinheiro valueCents={form.valorCentavos} aoMudar={valorCentavos => mudar({ valorCentavos })} />
        </CampoForm>
        <CampoForm label="Dia do gasto" required error={erros.data}>
          <CampoData value={form.data} aoMudar={data => mudar({ data })} />
        </CampoForm>
      </div>
      {pedePosto && (
        <CampoForm label="Posto">
          <Selecao
            ordenar
            value={form.postoId}
            aoEscolher={postoId => mudar({ postoId })}
            vazio="Nenhum"
            opcoes={postos.filter(({ status }) => status === 'Ativo')}
          />
        </CampoForm>
      )}
      <CampoForm label="O que foi comprado" required error={erros.descricao}>
        <CaixaDeTexto maxLength={500} value={form.descricao} aoMudar={descricao => mudar({ descricao })} />
      </CampoForm>
      <GrupoForm label="Comprovante" required error={erros.fotos}>
        <Comprovantes fotos={fotos} aoMudar={fotos => mudar({ fotos })} />
      </GrupoForm>
      <Botao onClick={() => cobrarErros() || gravar(enviar, 'enviar a despesa')}>
        {gravando ? 'Enviando…' : 'Enviar para o financeiro'}
      </Botao>
    </fieldset>
  )
}
