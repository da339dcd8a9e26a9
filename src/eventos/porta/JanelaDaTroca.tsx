/*
 * Lets someone off the roster take a place at the door in two steps. The window first collects the
 * place and the way of authorising. Its button then opens the face check or the signature pad, and
 * the result of either goes through autorizar to aoAutorizar. The second step appears only while
 * autorizando is true and modo matches, so cancelling it just lowers that flag and leaves the
 * earlier answers intact. This component saves nothing itself: the caller receives the chosen
 * place together with the authorisation.
 */
import { useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { agoraEmMs, paraISO } from '@/data/calendario/fuso'
import { AutorizacaoFacial } from '@/data/rosto/AutorizacaoFacial'
import { primeiroNome } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import type { AutorizacaoDeTroca, Escalado } from '../tipos'
import type { QuemAutoriza } from './quemAutoriza'
import type { LugarNaEquipe } from './registrar'

interface Props {
  /**
   * Name of the person who wants to come in, not of whoever is being replaced; the title shows
   * only the first name.
   */
  nome: string
  faltam: readonly Escalado[]
  /**
   * Function names, one card per distinct name: two open places for Copa share the key "vaga Copa"
   * and become a single card.
   */
  vagas: readonly string[]
  /**
   * People whose face can authorise. With an empty list the face card is filtered out and the
   * window starts on the signature.
   */
  autorizadores: readonly QuemAutoriza[]
  /**
   * lugar carries either faltou or vagaAberta, and callers tell them apart by which key is
   * present. A signature comes with a null autorizadorId and papel; a face comes with both looked
   * up, papel falling back to null when the id is not in autorizadores.
   */
  aoAutorizar: (lugar: LugarNaEquipe, autorizacao: AutorizacaoDeTroca) => void
  aoFechar: () => void
}

/**
 * The literal types kept by "as const" are what allow a card's valor to go straight into setModo.
 * These values must stay equal to the metodo values used in the authorisation.
 */
const COMO_SE_AUTORIZA = [
  { valor: 'facial', titulo: 'Pelo rosto', ajuda: 'O coordenador olha para a câmera.' },
  { valor: 'rubrica', titulo: 'Com rubrica', ajuda: 'Escreve o nome e rubrica na tela.' },
] as const

/** Alguém de fora da equipe ocupa o lugar de quem faltou, ou uma vaga aberta, com a autorização de quem pode. */
export function JanelaDaTroca({ nome, faltam, vagas, autorizadores, aoAutorizar, aoFechar }: Props) {
  // Holds a key of lugares, not the place itself, so the place is looked up again at confirmation.
  const [escolha, escolher] = useState('')
  const [quem, setQuem] = useState('')
  // The list of autorizadores decides only the starting value; React ignores this argument on
  // later renders.
  const [modo, setModo] = useState<AutorizacaoDeTroca['metodo']>(autorizadores.length ? 'facial' : 'rubrica')
  const [autorizando, pedir] = useState(false)
  // Open places get the "vaga " prefix so their keys stay apart from the prestadorId keys of
  // absent people. The Map also fixes the card order: open places first, then those who have not
  // arrived.
  const lugares = new Map<string, LugarNaEquipe>([
    ...vagas.map((vaga): [string, LugarNaEquipe] => [`vaga ${vaga}`, { vagaAberta: vaga }]),
    ...faltam.map((faltou): [string, LugarNaEquipe] => [faltou.prestadorId, { faltou }]),
  ])
  // The name is demanded only for a signature, because the face step brings its own autorizador. A
  // name made only of spaces counts as missing, in line with the trim applied when the
  // authorisation is built.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    lugar: !lugares.has(escolha) && 'Escolha quem faltou (ou a vaga aberta).',
    quem: modo === 'rubrica' && !quem.trim() && 'Escreva o nome de quem autoriza.',
  }))
  // Common end of both methods. The non-null assertion on the place relies on the lugar check
  // having passed before the second step could open.
  const autorizar = (autorizacao: AutorizacaoDeTroca) => {
    // Closes the second step before handing over, so the face check or pad does not stay on screen
    // while the caller handles the swap.
    pedir(false)
    aoAutorizar(lugares.get(escolha)!, autorizacao)
  }

  // The second step is rendered beside Janela, which stays open behind it. The footer button
  // raises autorizando only when cobrarErros returns something falsy, so a form with errors never
  // reaches the camera or the pad.
  return (
    <>
      <Janela
        open
        size="lg"
        title={`${primeiroNome(nome)} não está na escala`}
        subtitulo="Pode entrar no lugar de quem faltou, se a coordenação autorizar."
        aoFechar={aoFechar}
        footer={
          <>
            <BotaoCancelar className="min-h-12" />
            <Botao className="min-h-12" onClick={() => cobrarErros() || pedir(true)}>
              Autorizar a entrada
            </Botao>
          </>
        }
      >
        <div className="flex flex-col gap-4 text-left">
          <CartoesDeOpcao
            rotulo="Que lugar ocupa"
            error={erros.lugar}
            valor={escolha}
            aoMudar={escolher}
            opcoes={[...lugares].map(([valor, lugar]) =>
              'faltou' in lugar
                ? { valor, titulo: lugar.faltou.nome, ajuda: `Não chegou · ${lugar.faltou.funcao}` }
                : { valor, titulo: `Vaga aberta de ${lugar.vagaAberta}`, ajuda: 'Ninguém foi escalado nela' },
            )}
          />
          <CartoesDeOpcao
            rotulo="Como se autoriza"
            valor={modo}
            aoMudar={setModo}
            opcoes={COMO_SE_AUTORIZA.filter(({ valor }) => valor === 'rubrica' || autorizadores.length)}
          />
          {modo === 'rubrica' && (
            <CampoForm label="Quem autoriza" required error={erros.quem}>
              <CampoTexto value={quem} maxLength={80} aoMudar={setQuem} />
            </CampoForm>
          )}
        </div>
      </Janela>
      {autorizando && modo === 'facial' && (
        <AutorizacaoFacial
          titulo="Autorizar pelo rosto"
          subtitulo="O coordenador olha para a câmera."
          autorizadores={autorizadores}
          aoCancelar={() => pedir(false)}
          aoConfirmar={({ autorizadorId, nome: autorizador, distancia }) =>
            autorizar({
              nome: autorizador,
              rubricaDataUrl: '',
              em: paraISO(agoraEmMs()),
              metodo: 'facial',
              autorizadorId,
              confiancaFacial: distancia,
              autorizadorPapel: autorizadores.find(a => a.funcionarioId === autorizadorId)?.papel ?? null,
            })
          }
        />
      )}
      {autorizando && modo === 'rubrica' && (
        <AssinaturaPad
          titulo="Rubrica de quem autoriza"
          subtitulo={quem.trim()}
          confirmarLabel="Autorizar a entrada"
          aoCancelar={() => pedir(false)}
          aoConfirmar={rubricaDataUrl =>
            autorizar({
              nome: quem.trim(),
              rubricaDataUrl,
              em: paraISO(agoraEmMs()),
              metodo: 'rubrica',
              autorizadorId: null,
              confiancaFacial: null,
              autorizadorPapel: null,
            })
          }
        />
      )}
    </>
  )
}
