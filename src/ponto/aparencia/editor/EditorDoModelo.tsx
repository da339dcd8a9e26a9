/*
 * Edits one appearance model as a controlled form: each field shows a value of `modelo` and hands
 * its change to `aoMudar`, and nothing is kept here. Changes travel as functions over the current
 * model, not as finished models, so a late one doesn't bring back old values of other parts.
 * Top-level fields go through `mudar`, fields inside a part through `mudarEm`, and the theme
 * through `trocarTema`, which also replaces the background colours. The fields work on the model
 * as typed, while the button names also get a normalised copy for their preview.
 */
import type { ReactNode } from 'react'
import { chavesDe } from '@/data/empresa/chavesDe'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { type AparenciaDoRelogio, MAIOR_PELICULA, MAIOR_TEXTO, normalizarAparencia } from '../aparencia'
import { Deslizante, EnvioDeImagem, EscolhaDeCor, Opcoes } from './controles'
import { EditorDosNomesDosBotoes } from './EditorDosNomesDosBotoes'

/**
 * Suggestions only. The text over the highlight is worked out from the chosen colour, in white or
 * near black, so light and dark colours can both be listed.
 */
const DESTAQUES = ['#2563eb', '#0891b2', '#059669', '#ca8a04', '#ea580c', '#dc2626', '#db2777', '#7c3aed']
/**
 * The order matters: on a change of theme `trocarTema` takes the first colour as the background
 * and the third as the gradient's second colour, so dark gives '#0f172a' with '#1e3a8a'. Each list
 * needs at least three entries, because the `!` in that line silences the compiler about a missing
 * one. Picking the theme already in use changes nothing, so colours chosen by hand stay.
 */
const FUNDOS = {
  escuro: ['#0f172a', '#000000', '#1e3a8a', '#064e3b', '#450a0a', '#3b0764'],
  claro: ['#f8fafc', '#ffffff', '#dbeafe', '#dcfce7', '#fef3c7', '#fce7f3'],
}
/**
 * Shared by the logo and the hour; the hour adds 'gg', which the logo doesn't have.
 */
const TAMANHOS = { p: 'P', m: 'M', g: 'G' }
/**
 * Each key makes one field of the form and indexes `textos` and `MAIOR_TEXTO` too, so it has to
 * exist in all three.
 */
const TEXTOS = {
  titulo: 'Título',
  botao: 'Texto do botão',
  boasVindas: 'Boas-vindas',
  dica: 'Dica',
  aposBatida: 'Mensagem depois da batida',
}
/**
 * A new switch in `mostrar` appears on the form only once it has a label here.
 */
const MOSTRAR = {
  cliente: 'Nome do cliente',
  posto: 'Nome do posto',
  espelho: 'Acesso ao espelho de ponto',
  conexao: 'Estado da conexão',
}

/**
 * The fields of the model that are objects, which is what `mudarEm` needs in order to spread them.
 * `nome`, `tema` and `corDestaque` are plain strings and go through `mudar`.
 */
type Parte = 'fundo' | 'logo' | 'hora' | 'textos' | 'mostrar' | 'botoes' | 'botao'

const Grupo = ({ titulo, children }: { titulo: string; children: ReactNode }) => (
  <section className="border-t border-slate-200 pt-3">
    <h4 className="mb-2 text-sm font-semibold text-slate-900">{titulo}</h4>
    <div className="flex flex-wrap items-end gap-x-6 gap-y-3">{children}</div>
  </section>
)

interface Props {
  modelo: AparenciaDoRelogio
  /** Por função: uma imagem termina de subir quando o modelo já pode ser outro. */
  aoMudar: (mudar: (modelo: AparenciaDoRelogio) => AparenciaDoRelogio) => void
}

export function EditorDoModelo({ modelo, aoMudar }: Props) {
  // Only feeds the shortcut of the highlight picker. The model stores a colour, not a link to the
  // company's identity.
  const { corPrimaria } = useIdentidadeVisual()
  const { id, tema, fundo, logo, hora, textos, mostrar, botao } = modelo
  // The merge is shallow: a part given here replaces the whole part, so `mudar({ logo: … })` would
  // need all of the logo's fields. For a single one, use `mudarEm`.
  const mudar = (campos: Partial<AparenciaDoRelogio>) => aoMudar(atual => ({ ...atual, ...campos }))
  // Merges into the part as it stands when the change is applied, so its other fields survive. `P`
  // ties the fields to the part: `mudarEm('logo', { angulo: 90 })` doesn't compile. The uploads
  // send the type along with the address, because the type may have been switched while the image
  // was going up, and an address alone would then not show.
  const mudarEm = <P extends Parte>(parte: P, campos: Partial<AparenciaDoRelogio[P]>) =>
    aoMudar(atual => ({ ...atual, [parte]: { ...atual[parte], ...campos } }))
  // O texto troca de cor com o tema: sobre o fundo de antes, sumiria.
  const trocarTema = (novo: typeof tema) =>
    novo !== tema && mudar({ tema: novo, fundo: { ...fundo, cor: FUNDOS[novo][0]!, cor2: FUNDOS[novo][2]! } })

  // Controls that have no effect are hidden, but their values aren't cleared: going from gradient
  // to plain colour and back finds the same angle. Choosing the photo type before sending one
  // leaves 'imagem' without an address. The upload field still shows, because the form reads the
  // raw model, whereas a normalised copy turns that same state into a plain colour.
  return (
    <div className="flex min-w-0 flex-col gap-4">
      <CampoForm label="Nome do modelo">
        <CampoTexto value={modelo.nome} maxLength={MAIOR_TEXTO.nome} aoMudar={nome => mudar({ nome })} />
      </CampoForm>
      <Grupo titulo="Cores">
        <Opcoes rotulo="Tema" valor={tema} nomes={{ escuro: 'Escuro', claro: 'Claro' }} aoMudar={trocarTema} />
        <EscolhaDeCor
          rotulo="Cor de destaque"
          valor={modelo.corDestaque}
          sugeridas={DESTAQUES}
          atalho={{ nome: 'Cor da empresa', cor: corPrimaria }}
          aoMudar={corDestaque => mudar({ corDestaque })}
        />
      </Grupo>
      <Grupo titulo="Fundo">
        <Opcoes
          rotulo="Tipo de fundo"
          valor={fundo.tipo}
          nomes={{ cor: 'Cor', degrade: 'Degradê', imagem: 'Foto' }}
          aoMudar={tipo => mudarEm('fundo', { tipo })}
        />
        <EscolhaDeCor
          rotulo="Cor do fundo"
          valor={fundo.cor}
          sugeridas={FUNDOS[tema]}
          aoMudar={cor => mudarEm('fundo', { cor })}
        />
        {fundo.tipo === 'degrade' && (
          <>
            <EscolhaDeCor
              rotulo="Segunda cor"
              valor={fundo.cor2}
              sugeridas={FUNDOS[tema]}
              aoMudar={cor2 => mudarEm('fundo', { cor2 })}
            />
            <Deslizante
              rotulo={`Ângulo: ${fundo.angulo}°`}
              valor={fundo.angulo}
              maximo={360}
              aoMudar={angulo => mudarEm('fundo', { angulo })}
            />
          </>
        )}
        {fundo.tipo === 'imagem' && (
          <>
            <EnvioDeImagem
              de="fundo"
              modeloId={id}
              aoEnviar={imagemUrl => mudarEm('fundo', { tipo: 'imagem', imagemUrl })}
            />
            <Deslizante
              rotulo={`Película sobre a foto: ${fundo.pelicula}%`}
              valor={fundo.pelicula}
              maximo={MAIOR_PELICULA}
              aoMudar={pelicula => mudarEm('fundo', { pelicula })}
            />
          </>
        )}
      </Grupo>
      <Grupo titulo="Logo">
        <Opcoes
          rotulo="Qual logo"
          valor={logo.origem}
          nomes={{ nenhum: 'Nenhum', empresa: 'Da empresa', proprio: 'Outro' }}
          aoMudar={origem => mudarEm('logo', { origem })}
        />
        {logo.origem !== 'nenhum' && (
          <Opcoes
            rotulo="Tamanho do logo"
            valor={logo.tamanho}
            nomes={TAMANHOS}
            aoMudar={tamanho => mudarEm('logo', { tamanho })}
          />
        )}
        {logo.origem === 'proprio' && (
          <EnvioDeImagem de="logo" modeloId={id} aoEnviar={url => mudarEm('logo', { origem: 'proprio', url })} />
        )}
      </Grupo>
      <Grupo titulo="Hora">
        <Opcoes
          rotulo="Tamanho da hora"
          valor={hora.tamanho}
          nomes={{ ...TAMANHOS, gg: 'GG' }}
          aoMudar={tamanho => mudarEm('hora', { tamanho })}
        />
        <Opcoes
          rotulo="Letra"
          valor={hora.fonte}
          nomes={{ padrao: 'Padrão', fina: 'Fina', mono: 'Digital' }}
          aoMudar={fonte => mudarEm('hora', { fonte })}
        />
        <LinhaDeMarcar checked={hora.mostrarData} aoMudar={mostrarData => mudarEm('hora', { mostrarData })}>
          Mostrar a data
        </LinhaDeMarcar>
      </Grupo>
      <Grupo titulo="Textos">
        {chavesDe(TEXTOS).map(campo => (
          <CampoForm key={campo} label={TEXTOS[campo]} className="grow basis-56">
            <CampoTexto
              value={textos[campo]}
              maxLength={MAIOR_TEXTO[campo]}
              aoMudar={texto => mudarEm('textos', { [campo]: texto })}
            />
          </CampoForm>
        ))}
      </Grupo>
      <Grupo titulo="O que a tela mostra">
        {chavesDe(MOSTRAR).map(campo => (
          <LinhaDeMarcar
            key={campo}
            className="grow basis-56"
            checked={mostrar[campo]}
            aoMudar={marcado => mudarEm('mostrar', { [campo]: marcado })}
          >
            {MOSTRAR[campo]}
          </LinhaDeMarcar>
        ))}
      </Grupo>
      <Grupo titulo="Botões">
        <Opcoes
          rotulo="Forma"
          valor={botao.forma}
          nomes={{ arredondado: 'Arredondado', pilula: 'Pílula', quadrado: 'Quadrado' }}
          aoMudar={forma => mudarEm('botao', { forma })}
        />
        <LinhaDeMarcar checked={botao.icone} aoMudar={icone => mudarEm('botao', { icone })}>
          Com ícones
        </LinhaDeMarcar>
        <EditorDosNomesDosBotoes
          nomes={modelo.botoes}
          aparencia={normalizarAparencia(modelo)}
          aoMudar={nomes => mudarEm('botoes', nomes)}
        />
      </Grupo>
    </div>
  )
}
