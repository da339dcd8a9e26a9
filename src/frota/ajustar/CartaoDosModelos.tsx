/*
 * Lists the inspection models, lets an Admin choose the default one, and opens a window that
 * creates or edits a model. The window works on its own draft and hands back the whole model once
 * the checks pass; guardar then places it in the list and saves it through useGravarAjuste. The
 * list and the default are saved separately, each save sending just its own field. The aberto
 * state decides whether the window is shown and with which model.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { alternar } from '@/data/empresa/alternar'
import { pluralizar } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import {
  IDS_DAS_PARTES,
  IDS_DOS_ITENS,
  ITENS_DO_VEICULO,
  ITENS_PADRAO,
  PARTES_DO_VEICULO,
} from '../regras/partesDoVeiculo'
import { lerConfigDaFrota } from '../regras/veiculo'
import type { ConfigDaFrota, ModeloDeVistoria } from '../tipos'
import { useGravarAjuste } from './useGravarAjuste'

/**
 * Each call makes a fresh id, and that is how guardar later tells a new model from an edited one.
 * The two lists are spread into new arrays so that a draft never shares them with the constants.
 */
const novoModelo = (): ModeloDeVistoria => ({
  id: novoId(),
  nome: '',
  descricao: '',
  partes: [...IDS_DAS_PARTES],
  itens: [...ITENS_PADRAO],
  perguntas: [],
  partesJaOk: false,
  itensJaOk: false,
  ativo: true,
})

/**
 * Each key holds a message, or false when there is nothing to complain about. Parts, items and
 * questions may each be empty, but not all three: no parts, no items and one written question
 * passes. Text made only of spaces counts as empty, both in the name and in each question.
 */
const errosDoModelo = ({ nome, partes, itens, perguntas }: ModeloDeVistoria) => ({
  nome: !nome.trim() && 'Dê um nome ao modelo.',
  partes:
    !partes.length && !itens.length && !perguntas.length && 'Escolha ao menos uma parte, um item ou uma pergunta.',
  perguntas: perguntas.some(({ texto }) => !texto.trim()) && 'Escreva a pergunta, ou tire-a da lista.',
})

/**
 * The window neither saves nor closes by itself; both are left to whoever renders it.
 */
interface PropsDaJanela {
  modelo: ModeloDeVistoria
  gravando: boolean
  /**
   * Receives the whole draft, not just the fields that changed, so it can take the old model's
   * place as it is.
   */
  aoSalvar: (modelo: ModeloDeVistoria) => void
  aoFechar: () => void
}

/**
 * The save button reaches aoSalvar only when cobrarErros returns something falsy, so a draft with
 * errors stays in the window. The questions are cut to the first 30 at each change of their list:
 * with 30 already there, one more added at the end is dropped.
 */
function JanelaDoModelo({ modelo, gravando, aoSalvar, aoFechar }: PropsDaJanela) {
  const { form, alterado, mudar } = useRascunho(() => modelo)
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoModelo(form))
  // Lays the given fields over the current draft and keeps the others, so each input needs to know
  // only its own field.
  const trocarCampos = (campos: Partial<ModeloDeVistoria>) => mudar(atual => ({ ...atual, ...campos }))
  const caixas = 'grid gap-x-4 sm:grid-cols-2'
  return (
    <Janela
      open
      size="lg"
      title={modelo.nome || 'Novo modelo de vistoria'}
      alterada={alterado}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: () => cobrarErros() || aoSalvar(form) }}
    >
      <div className="flex flex-col gap-4">
        <CampoForm label="Nome" required error={erros.nome}>
          <CampoTexto value={form.nome} maxLength={60} aoMudar={nome => trocarCampos({ nome })} />
        </CampoForm>
        <CampoForm label="Descrição">
          <CampoTexto value={form.descricao} maxLength={300} aoMudar={descricao => trocarCampos({ descricao })} />
        </CampoForm>
        <LinhaDeMarcar checked={form.ativo} aoMudar={ativo => trocarCampos({ ativo })}>
          Em uso
        </LinhaDeMarcar>
        <GrupoForm label="Partes a conferir" error={erros.partes}>
          <LinhaDeMarcar
            checked={form.partesJaOk}
            detalhe="Quem faz a vistoria só toca no que está errado."
            aoMudar={partesJaOk => trocarCampos({ partesJaOk })}
          >
            Começam todas sem avaria
          </LinhaDeMarcar>
          <div className={caixas}>
            {IDS_DAS_PARTES.map(id => (
              <LinhaDeMarcar
                key={id}
                checked={form.partes.includes(id)}
                aoMudar={() => trocarCampos({ partes: alternar(form.partes, id) })}
              >
                {PARTES_DO_VEICULO[id].nome}
              </LinhaDeMarcar>
            ))}
          </div>
        </GrupoForm>
        <GrupoForm label="Itens obrigatórios">
          <LinhaDeMarcar checked={form.itensJaOk} aoMudar={itensJaOk => trocarCampos({ itensJaOk })}>
            Começam todos no veículo
          </LinhaDeMarcar>
          <div className={caixas}>
            {IDS_DOS_ITENS.map(id => (
              <LinhaDeMarcar
                key={id}
                checked={form.itens.includes(id)}
                aoMudar={() => trocarCampos({ itens: alternar(form.itens, id) })}
              >
                {ITENS_DO_VEICULO[id]}
              </LinhaDeMarcar>
            ))}
          </div>
        </GrupoForm>
        <GrupoForm label="Perguntas" error={erros.perguntas}>
          <ListaRepetivel
            itens={form.perguntas}
            mudar={perguntas => trocarCampos({ perguntas: perguntas.slice(0, 30) })}
            novo={() => ({ id: novoId(), texto: '' })}
            rotuloDeAdicionar="Nova pergunta"
            vazio="Nenhuma pergunta neste modelo."
            titulo={(_, posicao) => `Pergunta ${posicao}`}
            minimo="100%"
            campos={({ texto }, mudarPergunta) => (
              <CampoForm label="Pergunta">
                <CampoTexto value={texto} maxLength={160} aoMudar={novo => mudarPergunta({ texto: novo })} />
              </CampoForm>
            )}
          />
        </GrupoForm>
      </div>
    </Janela>
  )
}

/** Um documento sem modelos usa os da casa: comparar com o que está guardado tomaria isso por mudança de um colega. */
const ler = (guardado: never) => {
  // Just the two fields that this card saves are returned; the rest of the settings stays out of
  // the comparison.
  const { modelos, modeloPadraoId } = lerConfigDaFrota(guardado)
  return { modelos, modeloPadraoId }
}

/**
 * The window is keyed by the model's id, so opening another model mounts a new window with its own
 * draft. The selector of the default offers only models in use and is locked while a save runs,
 * whereas the list below shows them all, with a badge on those out of use. The count of questions
 * is left out when it is zero, giving two counts in the line instead of three.
 */
export function CartaoDosModelos({ config: { modelos, modeloPadraoId } }: { config: ConfigDaFrota }) {
  const { ator } = useAuth()
  const { salvar, gravando } = useGravarAjuste()
  // Null means no window. A model taken from the list means editing, and one from novoModelo means
  // creating.
  const [aberto, setAberto] = useState<ModeloDeVistoria | null>(null)
  const podeGravar = !!ator && temPapel(ator, 'Admin')

  // Replaces by id and keeps the order. With A, B and C in the list, saving an edited B gives A,
  // B, C with the new B in the same place; saving a new D gives A, B, C, D.
  async function guardar(modelo: ModeloDeVistoria) {
    const existe = modelos.some(({ id }) => id === modelo.id)
    const agora = existe ? modelos.map(outro => (outro.id === modelo.id ? modelo : outro)) : [...modelos, modelo]
    // The list as it was shown goes along with the new one, so that the save knows what the edit
    // started from. The window closes only on a truthy result; otherwise the draft stays on screen
    // to be tried again.
    if (await salvar({ modelos }, { modelos: agora }, `Modelo "${modelo.nome}" salvo.`, ler)) setAberto(null)
  }

  return (
    <SecaoDaPagina className="flex flex-col gap-3">
      <CartaoTitulo
        acoes={
          podeGravar && (
            <Botao variante="secundario" icone={<Plus aria-hidden size={16} />} onClick={() => setAberto(novoModelo())}>
              Novo modelo
            </Botao>
          )
        }
      >
        Modelos de vistoria
      </CartaoTitulo>
      <CampoForm label="O que vale para o carro que não tem o seu" className="max-w-sm">
        <Selecao
          value={modeloPadraoId}
          disabled={!podeGravar || gravando}
          opcoes={modelos.filter(({ ativo }) => ativo)}
          aoEscolher={novo => salvar({ modeloPadraoId }, { modeloPadraoId: novo }, 'Modelo padrão salvo.', ler)}
        />
      </CampoForm>
      <ul className="divide-y divide-slate-100">
        {modelos.map(modelo => (
          <li key={modelo.id} className="flex items-center gap-3 py-2 text-sm">
            <div className="min-w-0 flex-1">
              <p className="font-medium text-slate-900">
                {modelo.nome} {!modelo.ativo && <Selo>Fora de uso</Selo>}
              </p>
              <p className="text-slate-600">
                {[
                  pluralizar(modelo.partes.length, 'parte', 'partes'),
                  pluralizar(modelo.itens.length, 'item', 'itens'),
                  modelo.perguntas.length > 0 && pluralizar(modelo.perguntas.length, 'pergunta', 'perguntas'),
                ]
                  .filter(Boolean)
                  .join(' · ')}
              </p>
            </div>
            {podeGravar && (
              <Botao variante="secundario" aria-label={`Editar ${modelo.nome}`} onClick={() => setAberto(modelo)}>
                Editar
              </Botao>
            )}
          </li>
        ))}
      </ul>
      {aberto && (
        <JanelaDoModelo
          key={aberto.id}
          modelo={aberto}
          gravando={gravando}
          aoSalvar={guardar}
          aoFechar={() => setAberto(null)}
        />
      )}
    </SecaoDaPagina>
  )
}
