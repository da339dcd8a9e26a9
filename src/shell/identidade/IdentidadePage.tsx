/*
 * Edits the company's name, logo and colours, with a live preview beside the form. Stored values
 * come from `useIdentidadeVisual`, and the page keeps only the fields the person touched, laid
 * over them. That merged identity feeds the fields, the error check, the contrast seals, the
 * preview and the save. The form appears only once the stored identity has been read, and saving
 * also demands permission over the whole company. After a successful save the local changes are
 * emptied, so the page shows the stored values again.
 */
import { type FormEvent, useId, useState } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { Aviso, AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { contrasteEntreCores, ehCorDaMarca } from '@/data/ui/cor'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import { CampoDaLogo } from './CampoDaLogo'
import { CampoDeCor } from './CampoDeCor'
import { errosDaIdentidade, type IdentidadeVisual, paraGuardar } from './identidade'
import { PreviaDaIdentidade } from './PreviaDaIdentidade'
import { corPadraoDoSistema, paletaDaMarca } from './paleta'
import { SeloDeContraste } from './SeloDeContraste'
import { useIdentidadeVisual } from './useIdentidadeVisual'

/**
 * A half-typed colour has no contrast to measure, so it counts as 0, below the 4.5 asked for by
 * every seal here, and the calculation never receives an invalid code.
 */
const contraste = (a: string, b: string) => (ehCorDaMarca(a) && ehCorDaMarca(b) ? contrasteEntreCores(a, b) : 0)

export function IdentidadePage() {
  // Whatever is not about loading stays together in `guardada`, the base for the draft and the
  // "before" side of a save. `carregado` also holds back the save button, so nothing is written
  // over an identity that has not been read.
  const { carregado, erroAoLer, ...guardada } = useIdentidadeVisual()
  // Without this permission the page can still be read: the fieldset and the save button are
  // disabled, and a notice says why.
  const pode = administraAEmpresaToda(useAuth().ator)
  // The save button sits in the page title, outside the form. This generated id ties them
  // together, so a click there still submits it.
  const formulario = useId()
  // Holds only touched fields, so an untouched one keeps following the stored value. A key stays
  // once touched, even if the old value is typed back, and the discard button shows while there is
  // at least one key.
  const [mudancas, setMudancas] = useState<Partial<IdentidadeVisual>>({})
  const { gravar, gravando: salvando } = useGravacao({ frase: erro => `Não consegui salvar: ${motivoDoErro(erro)}.` })
  // Order matters: changes come last and win. With a stored name "A" and slogan "B", a change of
  // `{ slogan: '' }` gives "A" and an empty slogan. A null colour wins too, which is how "Usar a
  // cor padrão" overrides a stored colour.
  const identidade = { ...guardada, ...mudancas }
  // Checks the merged identity, not just the changes, so a problem in a stored value nobody
  // touched is caught as well.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaIdentidade(identidade))
  // Null stands for the default colour and is resolved only for display. The draft keeps the null,
  // so choosing the default is not saved as a fixed code. An empty string is not replaced, which
  // lets the person clear the text box.
  const corDoSistema = identidade.corDoSistema ?? corPadraoDoSistema
  // Derived on each render from the colour being typed. The seals measure the same pairs the
  // preview paints: white on step 600 for buttons, and step 700 on step 50 for highlights.
  const paleta = paletaDaMarca(corDoSistema)
  // Merges into the latest state through the updater function, so two changes made before a render
  // are both kept.
  const mudar = (mudanca: Partial<IdentidadeVisual>) => setMudancas(antes => ({ ...antes, ...mudanca }))

  async function salvarIdentidade(evento: FormEvent) {
    // Stops the browser's own submission, which would leave the page and lose the draft.
    evento.preventDefault()
    // The form is `noValidate`, so this is the check that stops a save with errors.
    if (cobrarErros()) return
    await gravar(async () => {
      // Both sides pass through `paraGuardar`, so before and after have the same shape and differ
      // only by what was edited.
      await gravarEdicao('config', 'layout', paraGuardar(guardada), paraGuardar(identidade), { criar: true })
      // Reached only if the write succeeded. A failure skips this line, and the person keeps the
      // draft to try again.
      setMudancas({})
      return 'Identidade visual salva — o sistema já está com a sua marca.'
    })
  }

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Identidade Visual"
        subtitulo="O nome, a logo e as cores da sua empresa no sistema e em todos os papéis."
        acoes={
          <>
            {Object.keys(mudancas).length > 0 && (
              <Botao variante="fantasma" disabled={salvando} onClick={() => setMudancas({})}>
                Descartar mudanças
              </Botao>
            )}
            <Botao type="submit" form={formulario} disabled={salvando || !carregado || !pode}>
              {salvando ? 'Salvando…' : 'Salvar'}
            </Botao>
          </>
        }
      />
      {!pode && <Aviso>A identidade é de todas as empresas: só a muda quem administra todas elas.</Aviso>}
      {erroAoLer && (
        <Aviso gravidade="impede" papel="alert">
          Não consegui ler a identidade de agora, e salvar por cima apagaria o que está guardado: {erroAoLer}
        </Aviso>
      )}
      {!carregado && !erroAoLer && <Esqueleto linhas={8} altura="h-9" />}
      {carregado && (
        <div className="grid items-start gap-4 lg:grid-cols-[minmax(0,1fr)_24rem]">
          <SecaoDaPagina>
            <form id={formulario} onSubmit={salvarIdentidade} noValidate>
              <fieldset disabled={!pode} className="flex min-w-0 flex-col gap-7">
                <SecaoDoFormulario id="marca" titulo="Marca">
                  <GradeDoFormulario>
                    <CampoForm
                      label="Nome de exibição"
                      required
                      error={erros.nomeExibicao}
                      hint="Aparece no menu e no alto dos papéis."
                    >
                      <CampoTexto
                        value={identidade.nomeExibicao}
                        maxLength={80}
                        aoMudar={nomeExibicao => mudar({ nomeExibicao })}
                      />
                    </CampoForm>
                    <CampoForm label="Slogan" hint="A linha abaixo do nome, nos papéis. Pode ficar vazia.">
                      <CampoTexto value={identidade.slogan} maxLength={120} aoMudar={slogan => mudar({ slogan })} />
                    </CampoForm>
                  </GradeDoFormulario>
                  <GrupoForm label="Logo" hint="PNG, JPG ou WebP. Fundo transparente fica melhor no menu escuro.">
                    <CampoDaLogo valor={identidade.logoDataUrl} aoMudar={logoDataUrl => mudar({ logoDataUrl })} />
                  </GrupoForm>
                </SecaoDoFormulario>

                <SecaoDoFormulario
                  id="sistema"
                  titulo="Cor do sistema"
                  descricao="De uma cor só saem os botões, os links e os destaques de todas as telas."
                  acoes={
                    !paleta.padrao && (
                      <Botao variante="fantasma" onClick={() => mudar({ corDoSistema: null })}>
                        Usar a cor padrão
                      </Botao>
                    )
                  }
                >
                  <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
                    <CampoDeCor
                      rotulo="Cor do sistema"
                      valor={corDoSistema}
                      aoMudar={cor => mudar({ corDoSistema: cor })}
                    />
                    <SeloDeContraste rotulo="Botões" valor={contraste(paleta.escala[600], '#ffffff')} minimo={4.5} />
                    <SeloDeContraste
                      rotulo="Destaques"
                      valor={contraste(paleta.escala[700], paleta.escala[50])}
                      minimo={4.5}
                    />
                  </div>
                  {paleta.ajustes.length > 0 && (
                    <div>
                      {paleta.ajustes.map(ajuste => (
                        <AvisoEmLinha key={ajuste}>{ajuste}</AvisoEmLinha>
                      ))}
                    </div>
                  )}
                  {!ehCorDaMarca(corDoSistema) && (
                    <AvisoEmLinha>Enquanto o código não estiver completo (#1a2b3c), vale a cor padrão.</AvisoEmLinha>
                  )}
                </SecaoDoFormulario>

                <SecaoDoFormulario id="menu" titulo="Menu e papéis">
                  <GradeDoFormulario minimo="13rem">
                    <CampoForm label="Fundo do menu" error={erros.corMenu}>
                      <CampoDeCor
                        rotulo="Fundo do menu"
                        valor={identidade.corMenu}
                        aoMudar={corMenu => mudar({ corMenu })}
                      />
                    </CampoForm>
                    <CampoForm label="Texto do menu" error={erros.corTextoMenu}>
                      <CampoDeCor
                        rotulo="Texto do menu"
                        valor={identidade.corTextoMenu}
                        aoMudar={corTextoMenu => mudar({ corTextoMenu })}
                      />
                    </CampoForm>
                    <CampoForm label="Cor dos papéis" error={erros.corPrimaria}>
                      <CampoDeCor
                        rotulo="Cor dos papéis"
                        valor={identidade.corPrimaria}
                        aoMudar={corPrimaria => mudar({ corPrimaria })}
                      />
                    </CampoForm>
                  </GradeDoFormulario>
                  <div className="flex flex-wrap gap-2">
                    <SeloDeContraste
                      rotulo="Menu"
                      valor={contraste(identidade.corMenu, identidade.corTextoMenu)}
                      minimo={4.5}
                    />
                    <SeloDeContraste rotulo="Papel" valor={contraste(identidade.corPrimaria, '#ffffff')} minimo={4.5} />
                  </div>
                </SecaoDoFormulario>
              </fieldset>
            </form>
          </SecaoDaPagina>
          <SecaoDaPagina className="lg:sticky lg:top-4">
            <PreviaDaIdentidade identidade={identidade} paleta={paleta} />
          </SecaoDaPagina>
        </div>
      )}
    </Pagina>
  )
}
