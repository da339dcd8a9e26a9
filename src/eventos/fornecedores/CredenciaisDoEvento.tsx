/*
 * Manages the credentials of supplier staff for one event: choosing the event, issuing credentials
 * in bulk, copying a person's link, cancelling, and opening the report of entries and exits. The
 * chosen event drives two collection readings, and the people who already hold an authorised
 * credential are taken out of the list offered for issuing. Issuing, link requests and
 * cancellations all go through terceirosCredenciar; this screen does not edit the lists itself,
 * which come from the readings and the props.
 */
import { onde } from '@nuvem/cliente/banco'
import { recusa } from '@nuvem/comum/erros'
import { FileText, X } from 'lucide-react'
import { useState } from 'react'
import { copiarQuandoChegar, NAO_COPIOU } from '@/data/aparelho/copiar'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { fatiar } from '@/data/empresa/fatiar'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { compararTexto, juntarClasses } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { useMarcaDosEventos } from '../noite/useMarcaDosEventos'
import type { CredencialDeTerceiro, PessoaDeTerceiro, Terceiro } from '../tipos'
import { enderecoDaCredencial, mensagemDaCredencial } from './credenciais'
import { terceirosCredenciar } from './JanelaDaPessoa'
import { abrirRelatorioDosFornecedores } from './papelDosAcessos'
import { nomeDaNoite, useNoitesEmVolta } from './useNoitesEmVolta'

interface Props {
  empresas: readonly Terceiro[]
  pessoas: readonly PessoaDeTerceiro[]
  podeEditar: boolean
}

export function CredenciaisDoEvento({ empresas, pessoas, podeEditar }: Props) {
  // Empty means today, worked out at each render, so an untouched picker moves on with the date.
  const [dia, setDia] = useState('')
  const { noites, leitura: dasNoites } = useNoitesEmVolta(dia || diaDeHoje())
  const [escolhido, setEscolhido] = useState('')
  // Falls back to the first night when the choice is empty or is no longer among the nights around
  // the day.
  const noite = noites.find(({ id }) => id === escolhido) ?? noites[0]
  // Empty when there is no night, which also keeps the update below from running. That update
  // happens during render and settles after one pass, because the next render finds eventoId equal
  // to escolhido.
  const eventoId = noite?.id ?? ''
  // O evento à vista fica: à meia-noite, ou quando um colega cria outro, o mais perto de hoje já não é o mesmo.
  if (eventoId && eventoId !== escolhido && !dasNoites.porAtualizar) setEscolhido(eventoId)
  // Hooks must run on every render, so without an event this one is given semColecao instead of
  // being skipped.
  const { data: credenciais, ...dasCredenciais } = useCollection(
    eventoId ? 'terceiros_credenciais' : semColecao,
    onde('eventoId', '==', eventoId),
  )
  // Accesses are read by date, not by event. Two events on the same day share this result, which
  // is why the report filters it by eventoId.
  const { data: acessos, ...dosAcessos } = useCollection(
    noite ? 'terceiros_acessos' : semColecao,
    onde('eventoData', '==', noite?.data ?? ''),
  )
  const { marca, carregando: lendoAMarca } = useMarcaDosEventos()
  const notify = useToast()
  // Only authorised credentials count, so a person whose credential was cancelled can be given
  // another. The heading uses this size while the list shows cancelled ones too: three authorised
  // and one cancelled give "3" above four rows.
  const comCredencial = new Set(credenciais.filter(c => c.status === 'autorizada').map(c => c.pessoaId))

  const escolherDia = (
    <CampoForm label="Eventos perto de">
      <CampoData
        value={dia || diaDeHoje()}
        aoCompletar={novo => {
          setDia(novo)
          // Without clearing the choice, the previous event would stay selected whenever it also
          // falls within the nights around the new day.
          setEscolhido('')
        }}
      />
    </CampoForm>
  )

  // Stands after all the hooks of this component, so their order does not change between renders.
  // The day picker stays on screen, since moving to another day is the way out of this state.
  if (!noite)
    return (
      <div className="flex flex-col gap-4" data-sem-aviso>
        <div className="max-w-56">{escolherDia}</div>
        <AguardarLeitura leitura={estadoDasLeituras(dasNoites)} oQue="os eventos">
          <Vazio titulo="Nenhum evento por perto" dica="As credenciais são de um evento: crie a noite em Eventos." />
        </AguardarLeitura>
      </div>
    )
  // Both readings hold back the list and the report. The brand is needed by the report alone, so
  // its loading disables just that button.
  const leitura = estadoDasLeituras(dasCredenciais, dosAcessos)
  const relatorio = () => {
    const problema = abrirRelatorioDosFornecedores({
      evento: noite,
      credenciais,
      acessos: acessos.filter(a => a.eventoId === eventoId),
      marca,
    })
    // The report function returns a message when something went wrong, and nothing is shown
    // otherwise.
    if (problema) notify(problema, 'error')
  }
  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-wrap items-end gap-3" data-sem-aviso>
        <CampoForm label="Evento" className="min-w-0 flex-1 basis-72">
          <SelecaoComBusca
            value={eventoId}
            ordenar={false}
            opcoes={noites.map(n => ({ id: n.id, nome: nomeDaNoite(n) }))}
            aoEscolher={setEscolhido}
          />
        </CampoForm>
        {escolherDia}
        <Botao
          variante="secundario"
          icone={<FileText aria-hidden size={16} />}
          disabled={leitura.carregando || !!leitura.erro || lendoAMarca}
          onClick={relatorio}
        >
          Entradas e saídas
        </Botao>
      </div>
      <AguardarLeitura leitura={leitura} oQue="as credenciais">
        {podeEditar && (
          <Credenciar
            key={eventoId}
            eventoId={eventoId}
            empresas={empresas.filter(({ ativo }) => ativo)}
            pessoas={pessoas.filter(({ id }) => !comCredencial.has(id))}
          />
        )}
        <Cartao>
          <CabecalhoDoCartao>Credenciais deste evento ({comCredencial.size})</CabecalhoDoCartao>
          {!credenciais.length && <p className="text-sm text-slate-600">Ninguém credenciado ainda.</p>}
          <ul className="divide-y divide-slate-100">
            {credenciais
              .toSorted((a, b) => compararTexto(a.pessoaNome, b.pessoaNome))
              .map(credencial => (
                <LinhaDaCredencial key={credencial.id} credencial={credencial} podeEditar={podeEditar} />
              ))}
          </ul>
        </Cartao>
      </AguardarLeitura>
    </div>
  )
}

/**
 * The parent has already narrowed both lists: companies to the active ones, and people to those
 * without an authorised credential for this event.
 */
interface PropsDeCredenciar {
  eventoId: string
  empresas: readonly Terceiro[]
  pessoas: readonly PessoaDeTerceiro[]
}

/** Quantas o servidor aceita de cada vez. */
const PESSOAS_POR_PEDIDO = 300

/**
 * The parent gives it the event id as key, so changing event mounts it afresh and drops the marks
 * and zones meant for the other one.
 */
function Credenciar({ eventoId, empresas, pessoas }: PropsDeCredenciar) {
  const { ids, marca, definir } = useMarcados()
  const [zonas, setZonas] = useState('')
  const notify = useToast()
  const { gravar, gravando } = useGravacao()
  const credenciar = () =>
    gravar(async () => {
      // Splits on commas and drops blanks, since flatMap flattens the empty array away: "palco, ,
      // backstage" becomes palco and backstage. Inside this function the name onde hides the
      // imported query helper.
      const onde = zonas.split(',').flatMap(zona => zona.trim() || [])
      const feitas: string[] = []
      const recusadas: { nome: string; motivo: string }[] = []
      // Batches go one after another: 650 people make requests of 300, 300 and 50. If one throws,
      // the loop stops there, the earlier batches stay done and the marks are not cleared.
      for (const pessoaIds of fatiar([...ids], PESSOAS_POR_PEDIDO)) {
        const resposta = await terceirosCredenciar({ eventoId, pessoaIds, zonas: onde })
        feitas.push(...(resposta.feitas ?? []))
        recusadas.push(...(resposta.recusadas ?? []))
      }
      // Reached only after every batch has answered. Refused people are unmarked as well, and the
      // notice below is what names them.
      definir([])
      const frase = `${feitas.length} credencial(is) feita(s).`
      if (!recusadas.length) return frase
      const lista = recusadas.map(({ nome, motivo }) => `${nome} (${motivo})`).join('; ')
      // A partial refusal is shown as an error with each name and reason, and null is returned so
      // that the plain success phrase is not handed over as well.
      notify(`${frase} ${recusadas.length} recusada(s): ${lista}`, 'error')
      return null
    }, 'credenciar')
  // A company with nobody left to credential is dropped. This also means each group below has at
  // least one person, so the "all marked" test is never true of an empty group.
  const comGente = empresas.filter(({ id }) => pessoas.some(p => p.empresaId === id))
  return (
    <Cartao className="flex flex-col gap-4">
      <CabecalhoDoCartao apoio="Quem já tem credencial para este evento não aparece aqui.">
        Credenciar pessoas
      </CabecalhoDoCartao>
      {!comGente.length && <p className="text-sm text-slate-600">Ninguém das equipes está sem credencial.</p>}
      {comGente.map(empresa => {
        // filter returns a new array, so the in-place sort does not reorder the prop.
        const delas = pessoas.filter(p => p.empresaId === empresa.id).sort((a, b) => compararTexto(a.nome, b.nome))
        const todas = delas.every(({ id }) => ids.has(id))
        return (
          <GrupoForm key={empresa.id} label={empresa.nome}>
            <Botao
              variante="escritorio"
              className="mb-1"
              onClick={() => {
                // Removes this company's people first, then adds them all back if the button is
                // marking. That avoids duplicates and keeps other companies' marks: with a and x
                // marked and a team of a and b, the result is x, a, b; pressing again leaves x.
                const semEstas = [...ids].filter(id => !delas.some(p => p.id === id))
                definir(todas ? semEstas : [...semEstas, ...delas.map(({ id }) => id)])
              }}
            >
              {todas ? 'Desmarcar todos' : 'Marcar todos'}
            </Botao>
            <div className="grid gap-x-4 sm:grid-cols-2 xl:grid-cols-3">
              {delas.map(({ id, nome, funcao }) => (
                <LinhaDeMarcar key={id} {...marca(id)} detalhe={funcao}>
                  {nome}
                </LinhaDeMarcar>
              ))}
            </div>
          </GrupoForm>
        )
      })}
      {comGente.length > 0 && (
        <div className="flex flex-wrap items-end gap-3">
          <CampoForm label="Zonas" hint="Separe por vírgula: palco, backstage." className="min-w-0 flex-1 basis-64">
            <CampoTexto maxLength={200} value={zonas} aoMudar={setZonas} />
          </CampoForm>
          <Botao disabled={gravando || !ids.size} onClick={() => void credenciar()}>
            Credenciar{ids.size > 0 && ` ${ids.size}`}
          </Botao>
        </div>
      )}
    </Cartao>
  )
}

/**
 * One credential, with its own gravar state, so an operation here disables the buttons of this row
 * and not those of the others. A cancelled credential keeps its row and reason but loses both
 * buttons.
 */
function LinhaDaCredencial({ credencial, podeEditar }: { credencial: CredencialDeTerceiro; podeEditar: boolean }) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  const { id, pessoaNome, funcao, empresaNome, zonas, placa, status, motivoCancelamento } = credencial
  const cancelada = status === 'cancelada'
  const copiar = () =>
    gravar(async () => {
      // Passes the pending promise instead of awaiting the link first, because browsers may refuse
      // a clipboard write that begins long after the click.
      const copiou = await copiarQuandoChegar(
        terceirosCredenciar({ acao: 'link', credencialId: id }).then(resposta => {
          // The reply has a token only in some of its shapes, so the `in` check is needed before
          // reading it. A missing or empty one becomes a refusal, and no message with a broken
          // link is copied.
          const token = 'token' in resposta && resposta.token
          if (!token) throw recusa('Esta credencial não vale mais.')
          return mensagemDaCredencial(credencial, enderecoDaCredencial(ator?.orgId ?? '', id, token))
        }),
      )
      // A false result means the text never reached the clipboard; throwing keeps the success
      // phrase from being returned.
      if (!copiou) throw recusa(NAO_COPIOU)
      return 'Mensagem copiada — cole na conversa com a pessoa.'
    }, 'copiar o link')
  const cancelar = () =>
    gravar(async () => {
      // The question is asked inside the gravar action, so asking and cancelling form one
      // operation. The company row is left out when the credential has no company name, and a
      // missing event name falls back to "Evento".
      const motivo = await pedirTexto({
        titulo: `Cancelar a credencial de ${pessoaNome}?`,
        tom: 'perigo',
        detalhes: [
          { rotulo: 'Pessoa', valor: pessoaNome },
          ...(empresaNome ? [{ rotulo: 'Empresa', valor: empresaNome }] : []),
          {
            rotulo: 'Evento',
            valor: [credencial.eventoNome || 'Evento', credencial.localNome, diaBr(credencial.eventoData)].join(' · '),
          },
        ],
        aviso: 'O QR deixa de valer na hora.',
        rotulo: 'Motivo do cancelamento',
        ajuda: 'Fica registrado na credencial.',
        minimo: 5,
        maximo: 300,
        confirmar: 'Cancelar a credencial',
        cancelar: 'Manter',
      })
      // Closing the window gives null: the credential stays as it is and no phrase is returned.
      if (motivo === null) return null
      await terceirosCredenciar({ acao: 'cancelar', credencialId: id, motivo: motivo.trim() })
      return 'Credencial cancelada — o QR deixa de valer na hora.'
    }, 'cancelar a credencial')
  return (
    <li className={juntarClasses('flex flex-wrap items-center gap-3 py-2.5 text-sm', cancelada && 'apagado')}>
      <div className="min-w-0 flex-1 basis-56">
        <p className="font-medium text-slate-900">{pessoaNome}</p>
        <p className="text-slate-600">
          {[[funcao, empresaNome].filter(Boolean).join(' · '), zonas.join(', '), placa].filter(Boolean).join(' · ')}
          {cancelada && ` · cancelada${motivoCancelamento ? `: ${motivoCancelamento}` : ''}`}
        </p>
      </div>
      {!cancelada && podeEditar && (
        <>
          <Botao
            variante="escritorio"
            disabled={gravando}
            title="Copiar a mensagem para mandar no WhatsApp"
            onClick={() => void copiar()}
          >
            Link
          </Botao>
          <BotaoIcone
            title="Cancelar a credencial"
            aria-label={`Cancelar a credencial de ${pessoaNome}`}
            disabled={gravando}
            onClick={() => void cancelar()}
          >
            <X aria-hidden size={16} />
          </BotaoIcone>
        </>
      )}
    </li>
  )
}
