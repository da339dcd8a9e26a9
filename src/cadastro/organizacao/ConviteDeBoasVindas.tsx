/*
 * Edits the welcome message template of one company and shows beside it how the result reads for a
 * sample person. The text on screen is the unsaved draft if there is one, otherwise the stored
 * template, otherwise the default. Typing, the insert buttons and the return to the default all
 * change only that draft, and the preview and the unknown-name warning are recomputed from it on
 * each render. Saving sends the draft through the shared parameter writer, and the draft is
 * dropped only once that write succeeds.
 */
import { useRef, useState } from 'react'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { enderecoPublicoDoSistema } from '@/sessao/ajustes'
import { useAuth } from '@/sessao/contexto'
import { useLinkDoApk } from '@/shell/useLinkDoApk'
import { blocosDoConvite, conviteModeloPadrao, variaveisDoConvite } from '@/usuarios/convite/modelo'
import { montarConvite, variaveisDesconhecidas } from '@/usuarios/convite/montar'
import type { PropsDaParte } from './propsDaParte'
import { useGravarParametros } from './useGravarParametros'

/**
 * The keys double as the state of the preview switch: 'campo' is the one that turns ehCampo on.
 */
const PESSOAS_DA_PREVIA = { campo: 'Quem usa o app de campo', escritorio: 'Quem só usa o computador' }

/**
 * Variables and blocks become one list so that a single row of buttons and one insert function
 * serve both. An empty fecha marks a variable. A block called abc gives the label {#abc}…{/abc},
 * with {#abc} and {/abc} as the two halves put around the selection.
 */
const PECAS = [
  ...variaveisDoConvite.map(({ nome, ajuda }) => ({ texto: `{${nome}}`, ajuda, abre: `{${nome}}`, fecha: '' })),
  ...blocosDoConvite.map(({ nome, ajuda }) => ({
    texto: `{#${nome}}…{/${nome}}`,
    ajuda,
    abre: `{#${nome}}`,
    fecha: `{/${nome}}`,
  })),
]

export function ConviteDeBoasVindas({ parametros: { config, carregadoDoBanco, erro }, podeGravar }: PropsDaParte) {
  const { orgId } = useAuth()
  const caixa = useRef<HTMLTextAreaElement>(null)
  // Null means nothing was edited, which differs from an empty string: clearing the box is an edit
  // and must not bring the stored text back while typing.
  const [digitado, setDigitado] = useState<string | null>(null)
  const [pessoa, setPessoa] = useState<keyof typeof PESSOAS_DA_PREVIA>('campo')
  const { link: linkApk } = useLinkDoApk('tarvo-campo.apk')
  const { salvando, gravar } = useGravarParametros({ config, carregadoDoBanco })
  // A stored template that is empty or only spaces counts as none, so the default appears. This is
  // what lets salvarConvite store '' for a company that uses the default.
  const guardado = config.conviteModelo?.trim() ? config.conviteModelo : conviteModeloPadrao
  const modelo = digitado ?? guardado
  // Unknown names only produce a warning below the box; they do not hold back the save.
  const desconhecidas = variaveisDesconhecidas(modelo)

  /** Entra onde está o cursor; um bloco abraça o texto selecionado. */
  function inserir({ abre, fecha }: (typeof PECAS)[number]) {
    const campo = caixa.current
    if (!campo) return
    const de = campo.selectionStart
    const ate = campo.selectionEnd
    // Only a block keeps the selected text. A variable has no closing half, so it replaces
    // whatever was selected.
    const dentro = fecha ? modelo.slice(de, ate) : ''
    setDigitado(`${modelo.slice(0, de)}${abre}${dentro}${fecha}${modelo.slice(ate)}`)
    // The cursor lands after the inserted variable, or just before the closing half of a block.
    // With de = 3, a 6-character opening and 4 selected characters, it goes to 13.
    const cursor = de + abre.length + dentro.length
    // Waits for the next frame so that React has already put the new value in the box. Set
    // earlier, the selection would apply to the old text and be lost when the value changes. Focus
    // comes back too, because the click moved it to the button.
    requestAnimationFrame(() => {
      campo.focus()
      campo.setSelectionRange(cursor, cursor)
    })
  }

  async function salvarConvite() {
    const gravou = await gravar(
      // O texto padrão não se guarda: a empresa que não o mudou acompanha as melhorias dele.
      { conviteModelo: modelo.trim() === conviteModeloPadrao.trim() ? '' : modelo },
      {
        carregando: 'Os parâmetros ainda estão carregando — nada foi gravado.',
        gravou: 'Convite salvo — os próximos acessos já saem com este texto.',
        falhou: 'Não consegui salvar o convite — nada mudou. Tente de novo.',
      },
    )
    // On failure the draft stays, so the person can try again without retyping.
    if (gravou) setDigitado(null)
  }

  // The editor needs the loaded parameters. Before that the skeleton shows, and if reading failed
  // with nothing loaded, neither appears.
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao
        apoio="A mensagem que acompanha cada acesso novo, com os dados da pessoa no lugar dos nomes entre chaves."
        acoes={
          modelo !== conviteModeloPadrao && (
            <Botao variante="escritorio" disabled={!podeGravar} onClick={() => setDigitado(conviteModeloPadrao)}>
              Voltar ao texto padrão
            </Botao>
          )
        }
      >
        Convite de boas-vindas
      </CabecalhoDoCartao>
      {!carregadoDoBanco && !erro && <Esqueleto linhas={8} />}
      {carregadoDoBanco && (
        <>
          <div className="mb-4 grid items-start gap-5 lg:grid-cols-2">
            <div className="min-w-0">
              <CampoForm label="Texto do convite" hint="Uma linha some quando a pessoa não tem o dado que ela usa.">
                <CaixaDeTexto ref={caixa} rows={20} value={modelo} disabled={!podeGravar} aoMudar={setDigitado} />
              </CampoForm>
              {desconhecidas.length > 0 && (
                <AvisoEmLinha>
                  Não existe e vai sair como está escrito: {desconhecidas.map(nome => `{${nome}}`).join(', ')}
                </AvisoEmLinha>
              )}
              <fieldset disabled={!podeGravar} className="mt-3">
                <legend className="mb-1.5 text-sm font-medium text-slate-700">Toque para incluir no texto</legend>
                <div className="flex flex-wrap gap-1.5">
                  {PECAS.map(peca => (
                    <Botao key={peca.texto} variante="escritorio" title={peca.ajuda} onClick={() => inserir(peca)}>
                      {peca.texto}
                    </Botao>
                  ))}
                </div>
              </fieldset>
            </div>
            <div className="flex min-w-0 flex-col gap-3">
              <Segmentos rotulo="Prévia para" valor={pessoa} opcoes={PESSOAS_DA_PREVIA} aoMudar={setPessoa} />
              <div className="rounded-lg bg-emerald-50 p-4 text-sm leading-6 break-words whitespace-pre-wrap text-slate-900">
                {montarConvite(
                  {
                    nome: 'Maria da Silva',
                    codigoEmpresa: orgId,
                    usuario: 'maria.silva',
                    senha: 'Jardim@2486',
                    origem: enderecoPublicoDoSistema(),
                    ehCampo: pessoa === 'campo',
                    linkApk,
                  },
                  modelo,
                )}
              </div>
            </div>
          </div>
          <BarraDeSalvar
            rotulo="Salvar convite"
            mudou={modelo !== guardado}
            salvando={salvando}
            podeGravar={podeGravar}
            aoSalvar={salvarConvite}
            aoDescartar={() => setDigitado(null)}
          />
        </>
      )}
    </SecaoDaPagina>
  )
}
