/*
 * Renders whichever sheet is open over the document: choosing how to sign, drawing, typing the
 * name, refusing or editing a text field. The parent owns the open sheet; this component asks for
 * another one, or for closing, through abrir. What the person enters goes out through preencher as
 * a partial change, while a refusal goes through envio instead.
 */
import type { VistaDeQuemAssina } from '../contratos'
import { AssinaturaPad } from '../pad/AssinaturaPad'
import type { CampoDeAssinatura } from '../tipos'
import { DialogoDeRecusa, DigitarNome, EditarTexto } from './folhas'
import type { Preenchimento } from './preenchimento'
import { FolhaDaAssinatura } from './SuaAssinatura'
import type { useEnvioDaResposta } from './useEnvioDaResposta'

/** O que se preenche por cima do documento; um campo de texto abre o dele. */
export type Folha = 'como' | 'desenhar' | 'digitar' | 'visto' | 'recusa' | CampoDeAssinatura

interface Props {
  /**
   * The named sheets are strings, so typeof 'object' is enough to recognise a text field. The
   * parent must not pass null, whose typeof is also 'object'.
   */
  folha: Folha
  vista: VistaDeQuemAssina
  cor: string
  /**
   * The whole map is needed because preencher replaces textos as one key: saving b over { a: 'x' }
   * must send { a: 'x', b: 'y' }, or a would be lost.
   */
  textos: Preenchimento['textos']
  envio: ReturnType<typeof useEnvioDaResposta>
  /**
   * The parent closes the sheet as part of this call, which is why the confirming handlers here do
   * not call abrir(null).
   */
  preencher: (mudanca: Partial<Preenchimento>) => void
  /**
   * null closes; a name swaps sheets in place, as when "como" leads to "desenhar".
   */
  abrir: (folha: Folha | null) => void
}

/**
 * "desenhar" and "visto" share one pad. Only the destination differs: the image becomes rubrica
 * for the visto, and the png of a drawn signature otherwise.
 */
export function FolhaAberta({ folha, vista, cor, textos, envio, preencher, abrir }: Props) {
  return (
    <>
      {folha === 'como' && (
        <FolhaDaAssinatura
          cor={cor}
          aoDesenhar={() => abrir('desenhar')}
          aoDigitar={() => abrir('digitar')}
          aoFechar={() => abrir(null)}
        />
      )}
      {(folha === 'desenhar' || folha === 'visto') && (
        <AssinaturaPad
          titulo={folha === 'visto' ? 'O seu visto' : 'A sua assinatura'}
          subtitulo={folha === 'visto' ? 'As suas iniciais, como no papel.' : 'Assine com o dedo, como no papel.'}
          confirmarLabel="Usar"
          aoConfirmar={imagem =>
            preencher(folha === 'visto' ? { rubrica: imagem } : { assinatura: { tipo: 'desenhada', png: imagem } })
          }
          aoCancelar={() => abrir(null)}
        />
      )}
      {folha === 'digitar' && (
        <DigitarNome
          sugestao={vista.eu.nome}
          cor={cor}
          aoUsar={nome => preencher({ assinatura: { tipo: 'digitada', nome } })}
          aoFechar={() => abrir(null)}
        />
      )}
      {folha === 'recusa' && (
        <DialogoDeRecusa
          encerra={vista.envelope.modo === 'assinatura' || vista.eu.pelaEmpresa}
          motivos={vista.textos.motivosDeRecusa}
          enviando={envio.enviando}
          erro={envio.erroDaRecusa}
          aoRecusar={envio.enviarRecusa}
          aoFechar={() => abrir(null)}
        />
      )}
      {typeof folha === 'object' && (
        <EditarTexto
          campo={folha}
          valor={textos[folha.id] ?? ''}
          cor={cor}
          aoSalvar={texto => preencher({ textos: { ...textos, [folha.id]: texto } })}
          aoFechar={() => abrir(null)}
        />
      )}
    </>
  )
}
