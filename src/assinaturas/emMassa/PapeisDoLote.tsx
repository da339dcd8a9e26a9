/*
 * Lets the sender say who signs every document of the batch besides its recipient. There are two
 * sources: roles fixed by the template, each filled from a list, and extra company signers added
 * one by one. Nothing chosen is kept here: each choice goes back to the batch through mudar and
 * returns as props, and local state only remembers whether the company picker was opened or
 * closed. Contracts get special care, with the picker open from the start and a warning if they
 * would go out without the company's signature.
 */
import { useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { compararTexto } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_LARGA } from '@/data/ui/formulario/secoes'
import { ROTULOS_DOS_PAPEIS } from '../envelope/constantes'
import { opcoesDeFichas, signatarioDaEmpresa } from '../envelope/pedido'
import { assinaPelaEmpresa } from '../envelope/situacao'
import {
  BotaoAssinaturaDaEmpresa,
  CartaoDoAssinanteDaEmpresa,
  EscolhaDoAssinanteDaEmpresa,
} from '../enviar/AssinaturaDaEmpresa'
import { confirmarContratoSemEmpresa } from '../pecas/contratoSemEmpresa'
import type { PessoaDoEnvio } from '../tipos'
import type { PapelFixoDoLote } from './papeisFixos'
import type { Lote } from './useLote'

const SEM_RESPONSAVEL =
  'Este setor não tem responsável — o Administrador cadastra em Assinaturas → Configurações → Setores e responsáveis.'

interface PropsDoPapel {
  lote: Lote
  fixo: PapelFixoDoLote
}

/**
 * The choice is stored as text with a prefix for its origin: u: for a company user, c: for a
 * contact, f: for an employee record, plus eu for the sender. Whatever reads the batch's papeis
 * depends on these prefixes.
 */
function QuemPreenche({ lote, fixo: { papel, pessoa, erro } }: PropsDoPapel) {
  const { setores, leituraDosSetores, contatos, escolhidos, papeis, base } = lote
  const escolha = papeis[papel.id] ?? ''
  const daEmpresa = papel.origem === 'empresa'
  const setor = setores.find(({ id }) => id === papel.setorId)
  const doSetor = papel.setorId ? ` — ${setor?.nome ?? 'setor'}` : ''
  // Company roles offer the people responsible for their sector; other roles offer contacts and
  // the employees left by the filters. A sector that isn't found gives an empty list.
  const pessoas = useMemo(() => {
    const lista = daEmpresa
      ? (setor?.responsaveis ?? []).map(({ uid, nome, email }) => ({ id: `u:${uid}`, nome: `${nome} · ${email}` }))
      : [
          ...contatos.map(({ id, nome }) => ({ id: `c:${id}`, nome: `${nome} · contato` })),
          ...opcoesDeFichas(escolhidos, base.escalas, hoje()).opcoes.map(({ id, rotulo }) => ({
            id: `f:${id}`,
            nome: `${rotulo} · colaborador`,
          })),
        ]
    // Sorting in place is harmless because both branches build a new array, so the batch's own
    // lists keep their order.
    return lista.sort((a, b) => compararTexto(a.nome, b.nome))
  }, [daEmpresa, setor, contatos, escolhidos, base.escalas])
  // O colaborador que os filtros já não mostram continua a assinar todos: tem de se ver.
  const foraDosFiltros = !!pessoa && escolha.startsWith('f:') && !pessoas.some(({ id }) => id === escolha)
  // The sender comes first, outside the alphabetical order, followed by the chosen employee the
  // filters hide, so that the selection still has an option to show.
  const opcoes = daEmpresa
    ? pessoas
    : [
        { id: 'eu', nome: 'Eu (quem envia)' },
        ...(foraDosFiltros ? [{ id: escolha, nome: `${pessoa.nome} · colaborador` }] : []),
        ...pessoas,
      ]
  const { carregando, erro: naoLidos } = leituraDosSetores
  // Three cases in order: a failed reading shows its own error, a reading still under way shows
  // nothing, and only a finished one may say the sector has nobody responsible. It is displayed
  // for a company role with no options.
  const semResponsavel = naoLidos ? `Não consegui ler os setores: ${naoLidos.message}` : !carregando && SEM_RESPONSAVEL
  return (
    <CampoForm
      label={`${papel.rotulo} (${daEmpresa ? `pela empresa${doSetor}` : ROTULOS_DOS_PAPEIS[papel.papel].toLowerCase()})`}
      error={erro || (daEmpresa && !opcoes.length && semResponsavel)}
    >
      <SelecaoComBusca
        buscar
        value={escolha}
        vazio={daEmpresa ? '— escolha o responsável —' : '— escolha —'}
        opcoes={opcoes}
        aoEscolher={nova => lote.mudar({ papeis: { ...papeis, [papel.id]: nova } })}
      />
    </CampoForm>
  )
}

/** Quem assina todos os documentos do lote, além de quem os recebe. */
export function PapeisDoLote({ lote }: { lote: Lote }) {
  const { fixos, extras, setores, leituraDosSetores, rascunho } = lote
  // Null means nobody has decided yet, and then the contract rule applies. In a contract without a
  // company signer the picker starts open; cancelling sets false, which closes it and brings up
  // the warning; the button sets true and opens it again.
  const [escolhendo, setEscolhendo] = useState<boolean | null>(null)
  // Counts both sources, so a company role already filled by the template is enough to keep the
  // picker closed.
  const pelaEmpresa = [...fixos.flatMap(({ pessoa }) => pessoa ?? []), ...extras].filter(assinaPelaEmpresa)
  const ehContrato = rascunho.modo === 'assinatura' && rascunho.tipoDocumento === 'contrato'

  // Um contrato já pergunta quem assina pela empresa, até alguém dizer que ninguém.
  const perguntando = escolhendo ?? (ehContrato && !pelaEmpresa.length)

  // Confirmation is asked just when this is the contract's last company signer; with two, removing
  // one goes straight through. If the sender declines, nothing changes.
  async function tirar(pessoa: PessoaDoEnvio) {
    const detalhes = [{ rotulo: 'Assinaria pela empresa', valor: pessoa.nome }]
    if (ehContrato && pelaEmpresa.length === 1 && !(await confirmarContratoSemEmpresa('do contrato', detalhes))) return
    // Removes from the extras alone. Someone who fills a template role is changed in that role's
    // own field.
    lote.mudar({ extras: extras.filter(({ id }) => id !== pessoa.id) })
  }

  return (
    <section aria-label="Quem mais assina" className="flex flex-col gap-3 border-t border-slate-200 pt-4">
      <h3 className="text-sm font-semibold text-slate-900">Quem mais assina cada documento</h3>
      {fixos.length > 0 && (
        <GradeDoFormulario minimo={LARGURA_LARGA}>
          {fixos.map(fixo => (
            <QuemPreenche key={fixo.papel.id} lote={lote} fixo={fixo} />
          ))}
        </GradeDoFormulario>
      )}
      {extras.map(pessoa => (
        <CartaoDoAssinanteDaEmpresa
          key={pessoa.id}
          {...pessoa}
          aoMudarCargo={cargo =>
            lote.mudar({ extras: extras.map(um => (um.id === pessoa.id ? { ...um, cargo } : um)) })
          }
          aoRemover={() => void tirar(pessoa)}
        />
      ))}
      {!fixos.length && !extras.length && <NotaDoFormulario>Só quem recebe.</NotaDoFormulario>}
      {ehContrato && !pelaEmpresa.length && !perguntando && (
        <Aviso>Este contrato vai sair sem a assinatura da empresa.</Aviso>
      )}
      {perguntando ? (
        <EscolhaDoAssinanteDaEmpresa
          setores={setores}
          carregando={leituraDosSetores.carregando}
          erro={leituraDosSetores.erro?.message}
          jaUsados={pelaEmpresa.flatMap(({ usuarioId }) => usuarioId ?? [])}
          aoCancelar={() => setEscolhendo(false)}
          aoEscolher={({ setor, responsavel }) => {
            // Adds to the end of a new array, so the signers already there keep their order.
            lote.mudar({ extras: [...extras, signatarioDaEmpresa(setor, responsavel)] })
            // Needed when the button opened the picker: a stored true would keep it open even with
            // a signer added. Being false, it also means that removing this signer later shows the
            // warning and not the picker.
            setEscolhendo(false)
          }}
        />
      ) : (
        <div>
          <BotaoAssinaturaDaEmpresa onClick={() => setEscolhendo(true)} />
        </div>
      )}
    </section>
  )
}
