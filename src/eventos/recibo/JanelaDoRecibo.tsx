/*
 * Lets the user pick which of a provider's days go into a receipt, then opens it. The paid days
 * lead to their remessas, and these, with the companies, the marked days and the user's choice,
 * settle the contracting company through contratanteDoRecibo. Ticks, choice and note live in this
 * window's state. The state of all the readings goes with the emission to useDepoisDeLer, and the
 * emission makes its own checks before opening anything.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa } from '@nuvem/comum/erros'
import { useState } from 'react'
import type { Prestador } from '@/cadastro/prestador'
import { diaBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { useEmissoraDosEventos } from '../noite/useEmissoraDosEventos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { contratanteDoRecibo } from './contratante'
import { abrirReciboDoPrestador } from './reciboDoPrestador'
import { useReciboDoPrestador } from './useReciboDoPrestador'

interface Props {
  prestador: Prestador
  presencas: readonly PresencaDeEvento[]
  aoFechar: () => void
}

/** O recibo dá quitação: as diárias pagas vêm marcadas, e outra só entra pela mão de quem o emite. */
export function JanelaDoRecibo({ prestador, presencas, aoFechar }: Props) {
  const identidade = useIdentidadeVisual()
  const { data: empresas, ...dasEmpresas } = useCollection('empresas')
  const { emissora, carregando: lendoAEmissora } = useEmissoraDosEventos()
  const { ligado: centralLigada, espera } = useReciboDoPrestador()
  // Built from every paid day, marked or not, so ticking and unticking does not change what is
  // read. The set folds repeats: three paid days in two remessas give two ids.
  const remessasPagas = new Set(presencas.flatMap(p => (p.pagamento === 'pago' && p.remessaId ? [p.remessaId] : [])))
  // With no ids, semColecao takes the place of the collection, so eventos_remessas is not queried
  // with an empty list. Sorting gives the same filter for the same ids, whatever order the days
  // come in.
  const { data: remessas, ...dasRemessas } = useCollection(
    remessasPagas.size ? 'eventos_remessas' : semColecao,
    onde(CAMPO_ID, 'in', [...remessasPagas].sort()),
  )
  // Holds just the days the user touched, by id; the others keep following their payment, even if
  // it changes while the window is open.
  const [trocadas, setTrocadas] = useState<Readonly<Record<string, boolean>>>({})
  const [observacao, setObservacao] = useState('')
  const [escolhida, setEscolhida] = useState('')
  // An unticked paid day stores false, and ?? keeps it, where || would fall back to the payment
  // and tick it again.
  const entra = (p: PresencaDeEvento) => trocadas[p.id] ?? p.pagamento === 'pago'
  const marcadas = presencas.filter(entra)
  // Worked out again on each render, so a tick can change the company or the warning.
  const { empresa, aviso } = contratanteDoRecibo({ marcadas, remessas, empresas, escolhida, emissora })

  const emitir = useDepoisDeLer(
    estadoDasLeituras(espera, dasEmpresas, dasRemessas, { carregando: lendoAEmissora }),
    () => {
      // Nothing opens without a marked day: unticking all of them, or having none paid and ticking
      // none, ends here.
      if (!marcadas.length) throw recusa('Marque ao menos uma diária.')
      // A warning alone does not stop the receipt; it does when no company was settled. With a
      // company, the warning just shows as the field's hint.
      if (aviso && !empresa) throw recusa(aviso)
      const dados = { presencas: marcadas, prestador, layout: identidade, empresa, observacao, centralLigada, remessas }
      // Returns a text when the receipt could not be opened, and that text becomes the refusal
      // shown for this action.
      const problema = abrirReciboDoPrestador(dados)
      if (problema) throw recusa(problema)
      return ''
    },
  )
  return (
    <JanelaDeAcao
      title="Recibo das diárias"
      subtitulo={prestador.nome}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Abrir o recibo', oQueSeFazia: 'emitir o recibo', fazer: emitir }}
    >
      {!lendoAEmissora && (empresas.length > 1 || aviso) && (
        <CampoForm label="Contratante" hint={aviso}>
          <Selecao
            value={empresa?.id ?? ''}
            vazio={empresa ? undefined : 'Escolha…'}
            opcoes={empresas}
            aoEscolher={setEscolhida}
          />
        </CampoForm>
      )}
      <GrupoForm label="Diárias que entram">
        <div className="max-h-72 overflow-y-auto">
          {presencas
            .toSorted((a, b) => b.data.localeCompare(a.data))
            .map(p => (
              <LinhaDeMarcar
                key={p.id}
                checked={entra(p)}
                aoMudar={marcada => setTrocadas({ ...trocadas, [p.id]: marcada })}
                detalhe={p.pagamento === 'pago' ? 'paga' : 'ainda não foi paga: o recibo dá quitação dela'}
              >
                {diaBr(p.data)} · {p.localNome} · {dinheiro(p.diariaCentavos)}
              </LinhaDeMarcar>
            ))}
        </div>
      </GrupoForm>
      <CampoForm label="Observação" hint="Sai depois da declaração.">
        <CaixaDeTexto rows={2} maxLength={600} value={observacao} aoMudar={setObservacao} />
      </CampoForm>
    </JanelaDeAcao>
  )
}
