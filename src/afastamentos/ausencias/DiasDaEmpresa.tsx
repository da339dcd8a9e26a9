import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { mudarDiasDeAusencia } from '@/data/gravacao/ausencias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { afastamentoPeloInss, MOTIVOS_DE_ZERAR, rotuloDoPeriodo } from '@/escalas/jornada/escalaZerada'
import type { EscalaZerada } from '@/escalas/tipos'
import { podeZerarEscalas } from '@/escalas/zerar/direitos'
import { useAcaoDaEscalaZerada } from '@/escalas/zerar/useAcaoDaEscalaZerada'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO as DIAS_DA_EMPRESA } from '@/folha/contrato/diasDaEmpresa'
import { diasContadosAte, fatosDeAfastamento } from '@/folha/contrato/fatosDeAfastamento'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import {
  afastamentosParaOInss,
  afastamentosPorResponder,
  lancamentoDaPassagem,
  passadosTardeAoInss,
} from '../afastamentosParaOInss'
import { AcompanhamentoDoInssDoPeriodo } from '../inss/AcompanhamentoDoInssDoPeriodo'
import type { Ferias } from '../tipos'

/** Um novo atestado da mesma doença, neste prazo, continua a conta do anterior. */
const DIAS_EM_QUE_SOMA = 60

function PassagemAoInss({ linha }: { linha: ReturnType<typeof afastamentosParaOInss>[number] }) {
  const { inicio, fim, total, consumidoAntes, primeiroDoInss } = linha
  const { ator } = useAuth()
  const { ocupado, erro, executar } = useAcaoDaEscalaZerada()
  const [loteId] = useState(novoId)
  const [volta, setVolta] = useState(somarDias(fim, 1))
  const passar = () => executar(...lancamentoDaPassagem(linha, volta, loteId))
  return (
    <Aviso gravidade="impede">
      <div className="flex flex-col gap-2">
        <p>
          O afastamento de {diaBr(inicio)} a {diaBr(fim)} soma {total} dias
          {consumidoAntes > 0 && `, ${consumidoAntes} deles do afastamento anterior`}. A empresa paga {DIAS_DA_EMPRESA}.
          De <strong>{diaBr(primeiroDoInss)}</strong> em diante quem paga é o INSS.
        </p>
        {podeZerarEscalas(ator) && (
          <div className="flex flex-wrap items-end gap-2" data-sem-aviso>
            <CampoForm label="Volta ao trabalho em (vazio, se não se sabe)">
              <CampoData value={volta} aoMudar={setVolta} />
            </CampoForm>
            <Botao disabled={ocupado} onClick={passar}>
              {ocupado ? 'Gravando…' : 'Passar ao INSS'}
            </Botao>
          </div>
        )}
        {erro && <p role="alert">{erro}</p>}
      </div>
    </Aviso>
  )
}

interface PropsDaPergunta {
  linha: ReturnType<typeof afastamentosPorResponder>[number]
  ausencias: readonly Ausencia[]
}

function MesmaDoenca({ linha: { chave, inicio, fim, anterior, seriaDoInss }, ausencias }: PropsDaPergunta) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  const dias = ausencias.filter(({ grupoId }) => grupoId?.trim() === chave)
  const responder = (mesmaDoenca: boolean) =>
    gravar(() => mudarDiasDeAusencia(dias, { mesmaDoenca }).then(() => 'Resposta gravada.'), 'gravar a resposta')
  return (
    <Aviso
      acoes={
        ator &&
        atorPode(ator, 'editar') &&
        dias.length > 0 && (
          <>
            <Botao variante="escritorio" disabled={gravando} onClick={() => responder(true)}>
              É a mesma
            </Botao>
            <Botao variante="escritorio" disabled={gravando} onClick={() => responder(false)}>
              É outra
            </Botao>
          </>
        )
      }
    >
      O afastamento de {diaBr(inicio)} a {diaBr(fim)} é pela mesma doença do de {diaBr(anterior.inicio)} a{' '}
      {diaBr(anterior.fim)}? Se for, de <strong>{diaBr(seriaDoInss)}</strong> em diante quem paga é o INSS. Até a
      resposta, paga a empresa.
    </Aviso>
  )
}

interface Props {
  ausencias: readonly Ausencia[]
  periodos: readonly EscalaZerada[]
  ferias: readonly Ferias[]
  hoje: Dia
}

/** A conta dos dias pagos pela empresa, o que falta passar ao INSS e o que já está com ele. */
export function DiasDaEmpresa({ ausencias, periodos, ferias, hoje }: Props) {
  const passagens = afastamentosParaOInss({ ausencias, periodos, ferias })
  const ultimo = fatosDeAfastamento({ ausencias, periodos, ferias }).at(-1)
  const gastos = ultimo?.origem === 'ausencia' && ultimo.fim ? diasContadosAte(ultimo, ultimo.fim) : 0
  const somaAte = ultimo?.fim ? somarDias(ultimo.fim, DIAS_EM_QUE_SOMA) : ''
  return (
    <>
      {gastos > 0 && gastos <= DIAS_DA_EMPRESA && somaAte >= hoje && (
        <Aviso gravidade="info">
          {gastos} de {DIAS_DA_EMPRESA} dias pagos pela empresa. Um novo atestado da mesma doença até {diaBr(somaAte)}{' '}
          continua esta conta.
        </Aviso>
      )}
      {afastamentosPorResponder({ ausencias, periodos, ferias }).map(linha => (
        <MesmaDoenca key={linha.chave} linha={linha} ausencias={ausencias} />
      ))}
      {passadosTardeAoInss({ ausencias, periodos, ferias }).map(({ chave, frase }) => (
        <Aviso key={chave} gravidade="impede">
          {frase}
        </Aviso>
      ))}
      {passagens.map(linha => (
        <PassagemAoInss key={`${linha.chave} ${linha.fim}`} linha={linha} />
      ))}
      {periodos
        .filter(({ motivo, canceladoEm }) => afastamentoPeloInss(motivo) && !canceladoEm)
        .map(periodo => (
          <div key={periodo.id} className="flex flex-col gap-1 rounded-md border border-slate-200 px-3 py-2.5 text-sm">
            <p className="font-medium">
              {MOTIVOS_DE_ZERAR[periodo.motivo!]} · {rotuloDoPeriodo(periodo)}
            </p>
            <AcompanhamentoDoInssDoPeriodo
              leSaude
              periodo={periodo}
              hoje={hoje}
              nome={periodo.funcionarioNome ?? ''}
              mostrarPendencias={3}
            />
          </div>
        ))}
    </>
  )
}
