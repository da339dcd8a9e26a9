/*
 * Builds the list of people who receive the document and the order in which they sign. People come
 * in as employees, outsiders, contacts, groups, company signers or the sender; single ones pass
 * through incluir, while a group is added in one go by incluirGrupo. The list belongs to the
 * parent and changes through mudarPessoas, which takes a function of the current list. Local state
 * covers the open picker, a note and the model role waiting for a person; picking from a vacant
 * role sets that role first, and the next inclusion uses it.
 */
import { useState } from 'react'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { ehEnderecoInterno } from '@/shell/entrada/enderecoInterno'
import { useSetoresDeAssinatura } from '../ajustes/useConfigAssinaturas'
import { maximoDeSignatarios } from '../envelope/constantes'
import { signatarioDaEmpresa, signatarioEu } from '../envelope/pedido'
import type { AssinaturasConfig, ModeloDeAssinatura, PapelDoModelo, PessoaDoEnvio } from '../tipos'
import { BotaoAssinaturaDaEmpresa, EscolhaDoAssinanteDaEmpresa } from './AssinaturaDaEmpresa'
import { CartaoDaPessoa } from './CartaoDaPessoa'
import { EscolhaDaAgenda } from './EscolhaDaAgenda'
import { EscolhaDeColaborador } from './EscolhaDeColaborador'
import { papeisPorPreencher } from './modeloNoEnvio'
import { type Capacidades, pessoaDeFora, pessoaDoContato } from './pessoaDoEnvio'
import { incluirGrupo, incluirPessoa } from './pessoasDoEnvio'
import type { RascunhoDoEnvio } from './rascunho'

type Escolha = 'colaborador' | 'contato' | 'grupo' | 'empresa'

/**
 * The keys are the values stored in the draft's ordem, so renaming one affects saved choices as
 * well as this control.
 */
const ORDENS = {
  paralela: { rotulo: 'Todos ao mesmo tempo', titulo: 'Cada pessoa recebe o link agora.' },
  sequencial: { rotulo: 'Um depois do outro', titulo: 'O link de cada pessoa sai quando a anterior responde.' },
}

/**
 * People without the chosen key are skipped and repeats collapse: funcionarioId values 'a',
 * undefined and 'a' give a set with just 'a'.
 */
const idsDe = (pessoas: readonly PessoaDoEnvio[], chave: 'funcionarioId' | 'contatoId' | 'usuarioId') =>
  new Set(pessoas.flatMap(pessoa => pessoa[chave] ?? []))

interface Props {
  rascunho: RascunhoDoEnvio
  mudar: (mudanca: Partial<RascunhoDoEnvio>) => void
  /**
   * Takes a function rather than a list, so a change that arrives late, such as after a record is
   * read, is applied to the list as it is then.
   */
  mudarPessoas: (mudanca: (atuais: readonly PessoaDoEnvio[]) => readonly PessoaDoEnvio[]) => void
  /** Um contrato espera a assinatura da empresa até alguém a escolher, ou a tirar. */
  faltaAEmpresa: boolean
  modelo: ModeloDeAssinatura | null
  dispensarEmpresa: () => void
  config: AssinaturasConfig
  capacidades: Capacidades
}

export function PassoDasPessoas(props: Props) {
  const { rascunho, mudar, mudarPessoas, faltaAEmpresa, dispensarEmpresa, modelo, config, capacidades } = props
  const { pessoas, ordem, modo } = rascunho
  const { profile, user } = useAuth()
  const { setores, carregando, erro } = useSetoresDeAssinatura()
  const [aberta, setAberta] = useState<Escolha | null>(null)
  const [nota, setNota] = useState('')
  // The model role that the next included person will take, kept while a picker is open or after
  // the sender could not be included.
  const [papel, setPapel] = useState<PapelDoModelo | null>(null)
  // A picker opened by hand wins; with none open, a missing company signature keeps the company
  // picker on screen.
  const escolha = aberta ?? (faltaAEmpresa ? 'empresa' : null)

  // The role is cleared together with the picker; left behind, it would be given to the next
  // person included for some other reason.
  function fechar() {
    setAberta(null)
    setPapel(null)
  }
  function incluir(pessoa: PessoaDoEnvio, paraOPapel?: PapelDoModelo) {
    setNota('')
    // A role already waiting takes precedence over the one passed in. Without a role or a model,
    // the person goes in with no role.
    const doPapel = papel ?? paraOPapel
    const { funcionarioId } = pessoa
    // The duplicate test runs inside the updater because only there is the list current; the
    // picker's own check saw the list from before the record was read. Getting atuais back
    // unchanged means nobody is added, though the picker still closes.
    mudarPessoas(atuais =>
      // Duas escolhas da mesma pessoa, enquanto a ficha dela não vinha.
      funcionarioId && atuais.some(outra => outra.funcionarioId === funcionarioId)
        ? atuais
        : incluirPessoa(atuais, {
            pessoa,
            config,
            capacidades,
            ...(doPapel && modelo && { papel: doPapel, papeis: modelo.papeis }),
          }),
    )
    fechar()
  }
  function incluirme(paraOPapel?: PapelDoModelo) {
    // Returns either a person or an object with erro. Only the person goes on to incluir; the
    // error becomes the note, and no picker opens.
    const eu = signatarioEu(profile?.nome ?? '', user?.email, ehEnderecoInterno(user?.email), config)
    if (!('erro' in eu)) return incluir(eu, paraOPapel)
    setNota(eu.erro)
    // O papel que seria de quem envia fica à espera da pessoa que se incluir no lugar dele.
    setPapel(paraOPapel ?? null)
  }
  // Routes a vacant role by its origem: the sender is included directly, an outsider goes in as a
  // blank person to fill in, and the rest open a picker. A 'livre' role opens the employee picker
  // by default; any other origem is itself the name of the picker to open.
  function preencher(vago: PapelDoModelo, deFora = false) {
    if (vago.origem === 'remetente') return incluirme(vago)
    if (deFora) return incluir(pessoaDeFora(), vago)
    setPapel(vago)
    setAberta(vago.origem === 'livre' ? 'colaborador' : vago.origem)
  }
  // Swaps neighbours without changing the original array. With [A, B, C], i = 1 and para = -1, the
  // first with gives [A, A, C] and the second gives [B, A, C]; B survives because both values are
  // read from atuais. The caller must keep i + para inside the list.
  const trocar = (i: number, para: -1 | 1) =>
    mudarPessoas(atuais => atuais.with(i, atuais[i + para]!).with(i + para, atuais[i]!))

  // Reaching the maximum replaces the row of add buttons with a note that points to mass sending.
  const cheio = pessoas.length >= maximoDeSignatarios
  const botoes: [string, () => void][] = [
    ['+ Colaborador', () => setAberta('colaborador')],
    ['+ Pessoa de fora', () => incluir(pessoaDeFora())],
    ['+ Contato da agenda', () => setAberta('contato')],
    ['+ Grupo', () => setAberta('grupo')],
  ]
  // Cards use the person's id as key, so fields stay with their person after a move. A position is
  // passed only in sequential order, counted from 1. The sector name comes from the person first,
  // then from the settings, then is empty. The address book picker is keyed by its kind, so
  // switching between contact and group remounts it and drops the old warning.
  return (
    <div className="flex flex-col gap-4">
      <GrupoForm label="Ordem das assinaturas">
        <Segmentos
          rotulo="Ordem das assinaturas"
          valor={ordem}
          opcoes={ORDENS}
          aoMudar={novo => mudar({ ordem: novo })}
        />
      </GrupoForm>
      {!pessoas.length && (
        <NotaDoFormulario>Ninguém ainda. Inclua quem assina e quem só recebe a cópia.</NotaDoFormulario>
      )}
      <ol aria-label="Quem recebe o documento" className="flex flex-col gap-3 empty:hidden">
        {pessoas.map((pessoa, i) => (
          <li key={pessoa.id}>
            <CartaoDaPessoa
              pessoa={pessoa}
              mudar={nova => mudarPessoas(atuais => atuais.with(i, nova))}
              modo={modo}
              config={config}
              capacidades={capacidades}
              papelDoModelo={modelo?.papeis.find(({ id }) => id === pessoa.papelDoModelo)}
              posicao={ordem === 'sequencial' ? i + 1 : null}
              total={pessoas.length}
              setorNome={pessoa.setorNome ?? config.setores.find(({ id }) => id === pessoa.setorId)?.nome ?? ''}
              aoMover={para => trocar(i, para)}
              aoRemover={() => mudarPessoas(atuais => atuais.filter(({ id }) => id !== pessoa.id))}
            />
          </li>
        ))}
      </ol>
      {papeisPorPreencher(modelo, pessoas).map(vago => (
        <div
          key={vago.id}
          className="flex flex-wrap items-center gap-2 rounded-lg border border-dashed border-slate-300 px-3 py-2 text-sm"
        >
          <p className="min-w-0 flex-1">
            <b className="font-medium">{vago.rotulo}</b> — falta dizer quem é
          </p>
          <Botao variante="escritorio" aria-label={`Escolher quem é ${vago.rotulo}`} onClick={() => preencher(vago)}>
            {vago.origem === 'livre' ? 'Colaborador' : 'Escolher'}
          </Botao>
          {vago.origem === 'livre' && (
            <Botao variante="escritorio" onClick={() => preencher(vago, true)}>
              Pessoa de fora
            </Botao>
          )}
        </div>
      ))}
      {nota && <NotaDoFormulario tom="atencao">{nota}</NotaDoFormulario>}
      {escolha === 'colaborador' && (
        <EscolhaDeColaborador
          canais={capacidades}
          titulo="Escolha o colaborador"
          jaNaLista={idsDe(pessoas, 'funcionarioId')}
          aoFechar={fechar}
          aoEscolher={incluir}
        />
      )}
      {(escolha === 'contato' || escolha === 'grupo') && (
        <EscolhaDaAgenda
          key={escolha}
          tipo={escolha}
          titulo={escolha === 'grupo' ? 'Escolha o grupo da agenda' : 'Escolha o contato da agenda'}
          jaNaLista={idsDe(pessoas, 'contatoId')}
          aoFechar={fechar}
          aoEscolherContato={contato => incluir(pessoaDoContato(contato, capacidades))}
          aoEscolherGrupo={(grupo, contatos) => {
            // The new list and its note come from the same call, so the note describes exactly
            // this inclusion. fechar does not clear the note, which stays visible after the picker
            // closes.
            const incluido = incluirGrupo(pessoas, { grupo, contatos, config, capacidades })
            mudarPessoas(() => incluido.pessoas)
            setNota(incluido.nota)
            fechar()
          }}
        />
      )}
      {escolha === 'empresa' && (
        <EscolhaDoAssinanteDaEmpresa
          setores={setores}
          carregando={carregando}
          erro={erro?.message}
          jaUsados={[...idsDe(pessoas, 'usuarioId')]}
          rotuloDoCancelar={faltaAEmpresa ? 'Tirar' : undefined}
          aoCancelar={() => {
            // Closing alone would not be enough: while faltaAEmpresa is true, an empty aberta
            // falls back to this same picker. Dismissing the company is what lets it go away,
            // hence the "Tirar" label in that case.
            if (faltaAEmpresa) dispensarEmpresa()
            fechar()
          }}
          setorFixo={papel?.setorId ?? undefined}
          aoEscolher={({ setor, responsavel }) => incluir(signatarioDaEmpresa(setor, responsavel))}
        />
      )}
      {cheio ? (
        <NotaDoFormulario>{`No máximo ${maximoDeSignatarios} pessoas por documento. Para mais gente, use o Envio em massa.`}</NotaDoFormulario>
      ) : (
        <div className="flex flex-wrap gap-2">
          {botoes.map(([rotulo, agir]) => (
            <Botao key={rotulo} variante="secundario" onClick={agir}>
              {rotulo}
            </Botao>
          ))}
          <Botao
            variante="secundario"
            disabled={pessoas.some(({ origem }) => origem === 'eu')}
            onClick={() => incluirme()}
          >
            + Eu
          </Botao>
          <BotaoAssinaturaDaEmpresa onClick={() => setAberta('empresa')} />
        </div>
      )}
    </div>
  )
}
