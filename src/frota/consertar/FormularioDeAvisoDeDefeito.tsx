/*
 * Lets a driver or other user report a defect in a given car, with photos, and sends it through
 * avisarDefeito. The draft keeps the answers and the photo paths, while the images themselves sit
 * in a separate map under those paths. One id, made when the drawer opens, ties the photo paths to
 * the report. Sending first demands valid fields, then writes inside gravar, and the drawer closes
 * after a success.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { X } from 'lucide-react'
import { useState } from 'react'
import { BotaoDeFoto } from '@/data/fotos/BotaoDeFoto'
import { fotoParaAFila, momentoNoNome } from '@/data/fotos/lerFoto'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import type { Ator } from '@/sessao/permissoes/ator'
import { fraseDaFalha } from '../falhas'
import { caminhoDaFotoDaVistoria } from '../fotos/caminhos'
import type { Veiculo } from '../tipos'
import { AvisoRecusado, avisarDefeito } from './avisarDefeito'
import { avisoEmBranco, CATEGORIAS_DA_MANUTENCAO, errosDoAvisoDeDefeito, MAXIMO_DE_FOTOS_DO_AVISO } from './manutencao'

/**
 * An AvisoRecusado already carries a message meant for the user, so it is shown unchanged; other
 * errors go through fraseDaFalha.
 */
const fraseDoErro = (erro: unknown): string =>
  erro instanceof AvisoRecusado ? erro.message : fraseDaFalha('Não consegui enviar o aviso')(erro)

/**
 * The form stores a boolean, or null while unanswered, and the control works with these keys:
 * 'sim' becomes true, 'nao' becomes false, and null selects neither.
 */
const PODE_RODAR = { sim: 'Pode rodar', nao: 'Não pode rodar' }

interface Props {
  ator: Ator
  veiculo: Pick<Veiculo, 'id' | 'placa' | 'modelo'>
  aoFechar: () => void
}

export function FormularioDeAvisoDeDefeito({ ator, veiculo, aoFechar }: Props) {
  const notify = useToast()
  // novoId is passed, not called, so React runs it on the first render and the id then stays put.
  // The photo paths contain it, and a new try after a failure sends the same one.
  const [id] = useState(novoId)
  // Maps each path to its data URL. The list in form.fotos decides which photos appear and in what
  // order; this map supplies the picture for the preview.
  const [fotos, setFotos] = useState<ReadonlyMap<string, string>>(new Map())
  const { gravar, gravando } = useGravacao({ frase: fraseDoErro })
  const { form, mudar, alterado } = useRascunho(() => avisoEmBranco(veiculo))
  // Merges into the latest draft, not the one seen at render time, so changes made close together
  // do not overwrite each other.
  const trocar = (mudanca: Partial<typeof form>) => mudar(atual => ({ ...atual, ...mudanca }))
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoAvisoDeDefeito(form))

  async function juntarFoto(arquivo: File) {
    try {
      // Converted before anything is stored: if the file cannot be read, the catch below reports
      // it and neither the map nor the draft changes.
      const dataUrl = await fotoParaAFila(arquivo)
      // Built from the user's uid and the report id, the two values the maintenance list later
      // checks before showing a photo.
      const caminho = caminhoDaFotoDaVistoria(lerOrgIdAtual(), ator.uid, id, `foto_${momentoNoNome()}`)
      // A new Map is needed because React compares references: changing the old one in place would
      // not trigger a render. Starting from `atuais` also keeps a photo that finished loading in
      // the meantime.
      setFotos(atuais => new Map(atuais).set(caminho, dataUrl))
      // The button is disabled at the limit, but conversions already under way may still finish.
      // The slice then keeps the earlier photos and drops the newcomer from the end.
      mudar(atual => ({ ...atual, fotos: [...atual.fotos, caminho].slice(0, MAXIMO_DE_FOTOS_DO_AVISO) }))
    } catch (erro) {
      notify(fraseDaFalha('Não consegui usar a foto')(erro), 'error')
    }
  }

  async function enviar() {
    const autor = { uid: ator.uid, nome: ator.nome }
    // The order matters: cobrarErros returns true when something is missing, and nothing is sent.
    // If gravar does not succeed, the drawer stays open with the draft and photos intact.
    if (!cobrarErros() && (await gravar(() => avisarDefeito({ id, aviso: form, fotos, autor })))) aoFechar()
  }

  return (
    <Gaveta
      aberto
      titulo="Avisar de um defeito"
      subtitulo={[veiculo.placa, veiculo.modelo].filter(Boolean).join(' · ')}
      aoFechar={aoFechar}
      alterada={alterado}
      principal={{ rotulo: 'Enviar o aviso', fazendo: 'Enviando…', gravando, aoClicar: enviar }}
    >
      <fieldset disabled={gravando} className="flex min-w-0 flex-col gap-4">
        <CampoForm label="Onde é o defeito" required error={erros.categoria}>
          <Selecao
            value={form.categoria}
            vazio="Escolha"
            opcoes={CATEGORIAS_DA_MANUTENCAO}
            aoEscolher={categoria => trocar({ categoria })}
          />
        </CampoForm>
        <CampoForm label="O que está acontecendo" required error={erros.descricao}>
          <CaixaDeTexto maxLength={1000} value={form.descricao} aoMudar={descricao => trocar({ descricao })} />
        </CampoForm>
        <GrupoForm
          label="O carro pode rodar assim?"
          required
          error={erros.podeRodar}
          hint={
            form.podeRodar === false ? 'Ninguém o retira até quem cuida da frota dar a baixa da manutenção.' : undefined
          }
        >
          <Segmentos
            rotulo="O carro pode rodar assim?"
            valor={form.podeRodar === null ? '' : form.podeRodar ? 'sim' : 'nao'}
            opcoes={PODE_RODAR}
            aoMudar={valor => trocar({ podeRodar: valor === 'sim' })}
          />
        </GrupoForm>
        <CampoForm label="Km do painel">
          <CampoTexto
            inputMode="numeric"
            maxLength={7}
            value={form.km === null ? '' : String(form.km)}
            aoMudar={texto => trocar({ km: texto.replace(/\D/g, '') ? Number(texto.replace(/\D/g, '')) : null })}
          />
        </CampoForm>
        <GrupoForm label="Fotos" hint={`Até ${MAXIMO_DE_FOTOS_DO_AVISO}.`}>
          {form.fotos.length > 0 && (
            <ul className="mb-2 grid grid-cols-3 gap-2">
              {form.fotos.map((caminho, i) => (
                <li key={caminho} className="relative">
                  <img
                    src={fotos.get(caminho)}
                    alt={`Foto ${i + 1} do defeito`}
                    className="h-24 w-full rounded-md object-cover"
                  />
                  <BotaoIcone
                    title={`Tirar a foto ${i + 1}`}
                    className="absolute top-1 right-1 bg-white"
                    onClick={() => trocar({ fotos: form.fotos.filter(outra => outra !== caminho) })}
                  >
                    <X aria-hidden size={16} />
                  </BotaoIcone>
                </li>
              ))}
            </ul>
          )}
          <BotaoDeFoto aoEscolher={juntarFoto} disabled={form.fotos.length >= MAXIMO_DE_FOTOS_DO_AVISO}>
            Fotografar
          </BotaoDeFoto>
        </GrupoForm>
      </fieldset>
    </Gaveta>
  )
}
