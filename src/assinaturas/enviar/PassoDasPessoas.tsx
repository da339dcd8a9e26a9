import { useState } from 'react'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { useSetoresDeAssinatura } from '../ajustes/useConfigAssinaturas'
import { maximoDeSignatarios } from '../envelope/constantes'
import { signatarioDaEmpresa, signatarioEu } from '../envelope/pedido'
import type { AssinaturasConfig, PessoaDoEnvio } from '../tipos'
import { BotaoAssinaturaDaEmpresa, EscolhaDoAssinanteDaEmpresa } from './AssinaturaDaEmpresa'
import { CartaoDaPessoa } from './CartaoDaPessoa'
import { EscolhaDaAgenda } from './EscolhaDaAgenda'
import { EscolhaDeColaborador } from './EscolhaDeColaborador'
import { type Capacidades, pessoaDeFora, pessoaDoContato } from './pessoaDoEnvio'
import { incluirGrupo, incluirPessoa } from './pessoasDoEnvio'
import type { RascunhoDoEnvio } from './rascunho'

type Escolha = 'colaborador' | 'contato' | 'grupo' | 'empresa'

const ORDENS = [
  { valor: 'paralela', rotulo: 'Todos ao mesmo tempo', titulo: 'Cada pessoa recebe o link agora.' },
  {
    valor: 'sequencial',
    rotulo: 'Um depois do outro',
    titulo: 'O link de cada pessoa sai quando a anterior responde.',
  },
] as const

const idsDe = (pessoas: readonly PessoaDoEnvio[], chave: 'funcionarioId' | 'contatoId' | 'usuarioId') =>
  new Set(pessoas.flatMap(pessoa => pessoa[chave] ?? []))

interface Props {
  rascunho: RascunhoDoEnvio
  mudar: (mudanca: Partial<RascunhoDoEnvio>) => void
  mudarPessoas: (pessoas: readonly PessoaDoEnvio[]) => void
  /** Um contrato espera a assinatura da empresa até alguém a escolher, ou a tirar. */
  faltaAEmpresa: boolean
  dispensarEmpresa: () => void
  config: AssinaturasConfig
  capacidades: Capacidades
}

export function PassoDasPessoas(props: Props) {
  const { rascunho, mudar, mudarPessoas, faltaAEmpresa, dispensarEmpresa, config, capacidades } = props
  const { pessoas, ordem, modo } = rascunho
  const { profile, user } = useAuth()
  const { setores, carregando, erro } = useSetoresDeAssinatura()
  const [aberta, setAberta] = useState<Escolha | null>(null)
  const [nota, setNota] = useState('')
  const escolha = aberta ?? (faltaAEmpresa ? 'empresa' : null)

  function incluir(pessoa: PessoaDoEnvio) {
    setNota('')
    mudarPessoas(incluirPessoa(pessoas, { pessoa, config, capacidades }))
  }
  function incluirme() {
    const eu = signatarioEu(profile?.nome ?? '', user?.email, !!profile?.loginUsuario, config)
    if ('erro' in eu) setNota(eu.erro)
    else incluir(eu)
  }
  const trocar = (i: number, para: -1 | 1) =>
    mudarPessoas(pessoas.with(i, pessoas[i + para]!).with(i + para, pessoas[i]!))

  const cheio = pessoas.length >= maximoDeSignatarios
  const fechar = () => setAberta(null)
  const botoes: [string, () => void][] = [
    ['+ Colaborador', () => setAberta('colaborador')],
    ['+ Pessoa de fora', () => incluir(pessoaDeFora())],
    ['+ Contato da agenda', () => setAberta('contato')],
    ['+ Grupo', () => setAberta('grupo')],
  ]
  return (
    <div className="flex flex-col gap-4">
      <GrupoForm label="Ordem das assinaturas">
        <Segmentos
          rotulo="Ordem das assinaturas"
          valor={ordem}
          opcoes={ORDENS}
          onChange={novo => mudar({ ordem: novo })}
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
              mudar={nova => mudarPessoas(pessoas.with(i, nova))}
              modo={modo}
              config={config}
              capacidades={capacidades}
              posicao={ordem === 'sequencial' ? i + 1 : null}
              total={pessoas.length}
              setorNome={pessoa.setorNome ?? config.setores.find(({ id }) => id === pessoa.setorId)?.nome ?? ''}
              aoMover={para => trocar(i, para)}
              aoRemover={() => mudarPessoas(pessoas.toSpliced(i, 1))}
            />
          </li>
        ))}
      </ol>
      {nota && <NotaDoFormulario tom="atencao">{nota}</NotaDoFormulario>}
      {escolha === 'colaborador' && (
        <EscolhaDeColaborador
          canais={capacidades}
          titulo="Escolha o colaborador"
          jaNaLista={idsDe(pessoas, 'funcionarioId')}
          aoFechar={fechar}
          aoEscolher={pessoa => {
            incluir(pessoa)
            fechar()
          }}
        />
      )}
      {(escolha === 'contato' || escolha === 'grupo') && (
        <EscolhaDaAgenda
          key={escolha}
          tipo={escolha}
          titulo={escolha === 'grupo' ? 'Escolha o grupo da agenda' : 'Escolha o contato da agenda'}
          jaNaLista={idsDe(pessoas, 'contatoId')}
          aoFechar={fechar}
          aoEscolherContato={contato => {
            incluir(pessoaDoContato(contato, capacidades))
            fechar()
          }}
          aoEscolherGrupo={(grupo, contatos) => {
            const incluido = incluirGrupo(pessoas, { grupo, contatos, config, capacidades })
            mudarPessoas(incluido.pessoas)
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
            if (faltaAEmpresa) dispensarEmpresa()
            fechar()
          }}
          aoEscolher={({ setor, responsavel }) => {
            incluir(signatarioDaEmpresa(setor, responsavel))
            fechar()
          }}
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
          <Botao variante="secundario" disabled={pessoas.some(({ origem }) => origem === 'eu')} onClick={incluirme}>
            + Eu
          </Botao>
          <BotaoAssinaturaDaEmpresa onClick={() => setAberta('empresa')} />
        </div>
      )}
    </div>
  )
}
