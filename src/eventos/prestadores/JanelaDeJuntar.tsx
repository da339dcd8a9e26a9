/*
 * Merges several records that seem to belong to one person into a single one. The user picks the
 * record that stays, unticks those that should not be merged, and chooses whose face and whose PIX
 * key prevail; the last two are recalculated on each render from the current selection. Confirming
 * calls the same server action twice: first as a rehearsal, which may refuse or supply the totals
 * for the confirmation question, then for real once the user agrees.
 */
import { recusa } from '@nuvem/comum/erros'
import { useState } from 'react'
import type { Prestador } from '@/cadastro/prestador'
import { paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { acaoDoPrestador } from './acaoDoPrestador'
import { finalEscondido, temChave } from './pixDoPrestador'
import type { RespostaDaJuncao } from './servidor/juntarPrestadores'

interface Props {
  /** Fichas que parecem da mesma pessoa. */
  grupo: readonly Prestador[]
  aoFechar: () => void
}

/**
 * toSorted returns a new array, so the readonly prop keeps its order. A record without a readable
 * creation date counts as 0 and therefore sorts ahead of dated ones, as if it were the oldest.
 */
const daMaisAntiga = (grupo: readonly Prestador[]) =>
  grupo.toSorted((a, b) => (paraMs(a.criadoEm) ?? 0) - (paraMs(b.criadoEm) ?? 0))

export function JanelaDeJuntar({ grupo, aoFechar }: Props) {
  const fichas = daMaisAntiga(grupo)
  // The oldest record is proposed as the one that stays. The group must have at least one record,
  // since reading the id of a missing first item would throw.
  const [manterId, setManter] = useState(fichas[0]!.id)
  // Holds the ids the user unticked, not the ticked ones, so an empty set means that all the other
  // records leave.
  const [fora, setFora] = useState<ReadonlySet<string>>(new Set())
  const [rosto, setRosto] = useState('')
  const [pix, setPix] = useState('')
  // The kept record is included even if its id is in fora. That matters when someone unticks a
  // record and then picks it as the one that stays.
  const escolhidas = fichas.filter(({ id }) => id === manterId || !fora.has(id))
  // Derived from escolhidas minus the kept id, so the request can never list the same record as
  // both staying and leaving.
  const sairIds = escolhidas.map(({ id }) => id).filter(id => id !== manterId)
  const fica = fichas.find(({ id }) => id === manterId)!
  /** Sem escolha, a que fica; se esta não tem, a primeira que tem. */
  const oferecida = (id: string, tem: (f: Prestador) => boolean) =>
    [id, manterId, ...sairIds].find(outro => escolhidas.some(f => f.id === outro && tem(f))) ?? manterId
  // Suppose A stays without a face while B and C have one: with nothing picked, the search passes
  // over A and offers B. Unticking B moves the offer to C, even if B had been picked by hand.
  // Picking a record marked "(sem rosto)" likewise falls through to one that has a face, and if
  // none has, A is returned.
  const rostoDe = oferecida(rosto, f => !!f.temBiometria)
  const pixDe = oferecida(pix, temChave)
  const nomeDe = (f: Prestador) => `${f.nome} · ${f.cpf || 'sem CPF'} · ${diaBr(f.criadoEm)}`

  async function juntar() {
    // With every other record unticked there is nothing to merge, so it stops before contacting
    // the server.
    if (!sairIds.length) throw recusa('Marque ao menos uma ficha que sai.')
    // Both calls spread this one object, so the real run carries exactly the choices that were
    // rehearsed, differing only in the ensaio flag.
    const pedido = { manterId, sairIds, rostoDe, pixDe }
    const pedir = (ensaio: boolean) =>
      acaoDoPrestador({ acao: 'juntar', ...pedido, ensaio }) as Promise<RespostaDaJuncao>
    // The rehearsal has to come first: its refusal reasons stop the flow before the user is asked
    // anything, and its totals fill the confirmation details.
    const ensaio = await pedir(true)
    if (!ensaio.ok) throw recusa(ensaio.motivos.join(' '))
    const quantas = sairIds.length
    // In the details, a null diariasCentavos drops the payment row altogether, whereas a total of
    // 0 is still displayed as money.
    const sim = await pedirConfirmacao({
      titulo:
        quantas === 1
          ? `Juntar a ficha repetida em ${fica.nome}?`
          : `Juntar ${quantas} fichas repetidas em ${fica.nome}?`,
      tom: 'atencao',
      mensagem:
        'Presenças, diárias, escalas, rosto e histórico passam para a ficha que fica. As outras saem das listas, mas não são apagadas: ficam marcadas como "juntada", com o seu nome e a hora.',
      detalhes: [
        { rotulo: 'Ficha que fica', valor: `${fica.nome} · criada em ${diaBr(fica.criadoEm)}` },
        { rotulo: 'Fichas que saem', valor: quantas },
        { rotulo: 'Presenças do grupo', valor: ensaio.antes.presencas },
        ...(ensaio.antes.diariasCentavos === null
          ? []
          : [{ rotulo: 'Diárias do grupo', valor: dinheiro(ensaio.antes.diariasCentavos) }]),
      ],
      confirmar: quantas === 1 ? 'Juntar a ficha' : `Juntar ${quantas} fichas`,
      cancelar: 'Voltar',
    })
    // Declining is not an error: false makes the fazer handler return undefined instead of the
    // success phrase, and the second call is never made.
    if (!sim) return false
    const feita = await pedir(false)
    // The rehearsal's approval is not reused. Time passes while the question is open, so the real
    // answer is checked again and its own reasons are shown.
    if (!feita.ok) throw recusa(feita.motivos.join(' '))
    return true
  }

  return (
    <JanelaDeAcao
      title="Juntar fichas repetidas"
      subtitulo="Da mesma pessoa, fica uma só"
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Continuar',
        oQueSeFazia: 'juntar as fichas',
        fazer: async () => ((await juntar()) ? `Fichas juntadas em ${fica.nome}.` : undefined),
      }}
    >
      <CampoForm label="Ficha que fica">
        <Selecao
          value={manterId}
          ordenar={false}
          opcoes={fichas.map(f => ({ id: f.id, nome: nomeDe(f) }))}
          aoEscolher={setManter}
        />
      </CampoForm>
      <GrupoForm label="Fichas que saem">
        {fichas
          .filter(({ id }) => id !== manterId)
          .map(f => (
            <LinhaDeMarcar
              key={f.id}
              checked={!fora.has(f.id)}
              aoMudar={sai => setFora(new Set(sai ? [...fora].filter(id => id !== f.id) : [...fora, f.id]))}
            >
              {nomeDe(f)}
            </LinhaDeMarcar>
          ))}
      </GrupoForm>
      <CampoForm label="O rosto que vale">
        <Selecao
          value={rostoDe}
          ordenar={false}
          opcoes={escolhidas.map(f => ({ id: f.id, nome: `${f.nome}${f.temBiometria ? '' : ' (sem rosto)'}` }))}
          aoEscolher={setRosto}
        />
      </CampoForm>
      <CampoForm label="A chave PIX que vale">
        <Selecao
          value={pixDe}
          ordenar={false}
          opcoes={escolhidas.map(f => ({
            id: f.id,
            nome: temChave(f) ? `${f.nome} · ${finalEscondido(f.pixChave)}` : `${f.nome} (sem chave)`,
          }))}
          aoEscolher={setPix}
        />
      </CampoForm>
    </JanelaDeAcao>
  )
}
