import { type ReactNode, useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, CartaoDeLinha, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { HORAS_DO_LEMBRETE, MAXIMO_DO_CARGO, PRAZO_EM_DIAS } from '../envelope/constantes'
import type { LembreteAutomatico, SetorDeAssinatura } from '../tipos'

const ONDE_SE_CADASTRA = 'O Administrador cadastra em Assinaturas → Configurações → Setores e responsáveis.'
const DIAS_DE_LEMBRETE = [1, 2, 3, 4, 5, 7, 10, 15, 20, 30]

export const BotaoAssinaturaDaEmpresa = (props: { onClick: () => void; disabled?: boolean }) => (
  <Botao variante="secundario" {...props}>
    + Adicionar assinatura da empresa
  </Botao>
)

interface PropsDaEscolha {
  setores: readonly SetorDeAssinatura[]
  carregando?: boolean
  erro?: string
  titulo: string
  aoEscolher: (escolha: { setor: SetorDeAssinatura; responsavel: SetorDeAssinatura['responsaveis'][number] }) => void
  aoCancelar: () => void
  rotuloDoBotao: string
  rotuloDoCancelar: string
}

function SetorEResponsavel({ setores, aoEscolher, rotuloDoBotao }: PropsDaEscolha) {
  const [{ setorId, uid }, escolher] = useState({ setorId: '', uid: '' })
  const setor = setores.find(({ id }) => id === setorId)
  const pessoas = setor?.responsaveis ?? []
  const responsavel = pessoas.find(pessoa => pessoa.uid === uid)
  return (
    <div className="flex flex-col gap-3">
      <GradeDoFormulario>
        <CampoForm label="Setor">
          <SelecaoComBusca
            aria-label="Setor que assina pela empresa"
            buscar
            ordenar
            value={setorId}
            aoEscolher={setorId => escolher({ setorId, uid: '' })}
          >
            <option value="">— escolha o setor —</option>
            {setores.map(({ id, nome, responsaveis }) => (
              <option
                key={id}
                value={id}
              >{`${nome} (${quantidadeComNome(responsaveis.length, 'responsável', 'responsáveis')})`}</option>
            ))}
          </SelecaoComBusca>
        </CampoForm>
        <CampoForm label="Quem assina">
          <SelecaoComBusca
            aria-label="Responsável que assina pela empresa"
            buscar
            ordenar
            disabled={!pessoas.length}
            value={uid}
            aoEscolher={uid => escolher({ setorId, uid })}
          >
            <option value="">
              {!setor
                ? '— escolha o setor antes —'
                : pessoas.length
                  ? '— escolha a pessoa —'
                  : '— ninguém disponível —'}
            </option>
            {pessoas.map(pessoa => (
              <option key={pessoa.uid} value={pessoa.uid}>{`${pessoa.nome} · ${pessoa.email}`}</option>
            ))}
          </SelecaoComBusca>
        </CampoForm>
      </GradeDoFormulario>
      {setor && !pessoas.length && (
        <Aviso>{`O setor ${setor.nome} ainda não tem responsável. ${ONDE_SE_CADASTRA}`}</Aviso>
      )}
      <Botao
        variante="secundario"
        className="self-start"
        disabled={!responsavel}
        onClick={() => setor && responsavel && aoEscolher({ setor, responsavel })}
      >
        {rotuloDoBotao}
      </Botao>
      <NotaDoFormulario>
        O código de confirmação vai para o e-mail do cadastro de usuários. A pessoa assina em Minhas assinaturas (também
        em lote).
      </NotaDoFormulario>
    </div>
  )
}

export function EscolhaDoAssinanteDaEmpresa(props: PropsDaEscolha) {
  const { setores, carregando, erro, titulo, aoCancelar, rotuloDoCancelar } = props
  const impedimento = erro
    ? `Não consegui ler os setores: ${erro}`
    : !setores.length && `Nenhum setor cadastrado. ${ONDE_SE_CADASTRA}`
  return (
    <CartaoDeLinha
      titulo={titulo}
      acoes={
        <Botao variante="fantasma" onClick={aoCancelar}>
          {rotuloDoCancelar}
        </Botao>
      }
    >
      {carregando ? 'Lendo os setores…' : impedimento ? <Aviso>{impedimento}</Aviso> : <SetorEResponsavel {...props} />}
    </CartaoDeLinha>
  )
}

interface PropsDoCartao {
  nome: string
  email: string
  setorNome: string
  cargo: string
  aoRemover: () => void
  aoMudarCargo: (cargo: string) => void
  extra?: ReactNode
}

export const CartaoDoAssinanteDaEmpresa = ({
  nome,
  email,
  setorNome,
  cargo,
  aoRemover,
  aoMudarCargo,
  extra,
}: PropsDoCartao) => (
  <CartaoDeLinha titulo={`Pela empresa — ${setorNome}`} acoes={<BotaoRemover onClick={aoRemover} />}>
    <div className="flex flex-col items-start gap-3 text-sm">
      <p>
        <b className="font-semibold">{nome || 'Sem nome'}</b> ·{' '}
        {email ? `código para ${email} (cadastro de usuários)` : 'sem e-mail'}
      </p>
      <CampoForm label="Cargo impresso (opcional)" className="w-full max-w-xs">
        <CampoTexto
          aria-label="Cargo de quem assina pela empresa"
          maxLength={MAXIMO_DO_CARGO}
          placeholder="Ex.: Diretor"
          value={cargo}
          aoMudar={aoMudarCargo}
        />
      </CampoForm>
      {extra}
    </div>
  </CartaoDeLinha>
)

export const CampoPrazoEmDias = ({ dias, aoMudar }: { dias: number; aoMudar: (dias: number) => void }) => (
  <CampoForm label="Prazo para assinar, em dias" hint={`(${PRAZO_EM_DIAS.minimo} a ${PRAZO_EM_DIAS.maximo})`}>
    <CampoTexto
      inputMode="numeric"
      value={dias || ''}
      aoMudar={texto => aoMudar(Number(soDigitos(texto).slice(0, 3)))}
    />
  </CampoForm>
)

interface PropsDoLembrete {
  lembrete: LembreteAutomatico
  aoMudar: (lembrete: LembreteAutomatico) => void
}

export function CampoLembreteAutomatico({ lembrete: { vezesPorDia, porDias }, aoMudar }: PropsDoLembrete) {
  const vezes = (n: number) => `${quantidadeComNome(n, 'vez', 'vezes')} por dia`
  const dias = (n: number) => `por ${quantidadeComNome(n, 'dia', 'dias')}`
  const mudarVezes = (n: number) => aoMudar({ vezesPorDia: n, porDias: n && (porDias || 3) })
  return (
    <fieldset className="flex min-w-0 flex-col gap-2">
      <legend className="mb-2 text-sm font-semibold">Lembrete automático</legend>
      <GradeDoFormulario>
        <CampoForm label="Quantas vezes por dia">
          <SelecaoComBusca value={vezesPorDia} aoEscolher={valor => mudarVezes(Number(valor))}>
            {[0, 1, 2, 3].map(n => (
              <option key={n} value={n}>
                {n ? vezes(n) : 'Sem lembrete'}
              </option>
            ))}
          </SelecaoComBusca>
        </CampoForm>
        <CampoForm label="Por quantos dias">
          <SelecaoComBusca
            disabled={!vezesPorDia}
            value={porDias}
            aoEscolher={porDias => aoMudar({ vezesPorDia, porDias: Number(porDias) })}
          >
            {[...new Set([porDias, ...DIAS_DE_LEMBRETE])]
              .sort((a, b) => a - b)
              .map(n => (
                <option key={n} value={n}>
                  {n ? dias(n) : '—'}
                </option>
              ))}
          </SelecaoComBusca>
        </CampoForm>
      </GradeDoFormulario>
      <NotaDoFormulario>
        {vezesPorDia
          ? `${vezes(vezesPorDia)}, ${dias(porDias)}. Pelo mesmo canal do link; nunca depois que a pessoa responder nem depois do prazo.`
          : `Ninguém é lembrado automaticamente (dá para lembrar à mão no documento). Lembretes saem só das ${HORAS_DO_LEMBRETE.de}h às ${HORAS_DO_LEMBRETE.ate}h.`}
      </NotaDoFormulario>
    </fieldset>
  )
}
