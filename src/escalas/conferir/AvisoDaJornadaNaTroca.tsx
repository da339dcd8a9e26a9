import { useEffect, useState } from 'react'
import { erroDasHorasPorSemana, lerNumero } from '@/cadastro/ficha/blocoEsocial'
import { primeiroNome } from '@/data/texto/basico'
import { comVirgula } from '@/data/texto/numeros'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { rotuloDoValorDoContrato } from '@/folha/contrato/termos'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { motivoDoErro } from '@/sessao/erros/frases'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { EVENTO_LOTACAO_GRAVADA, type LotacaoGravada } from '../lotar/gravarLotacao'
import { atualizarJornada, type JornadaAAtualizar, jornadaAAtualizar } from './jornadaDoContrato'

function Pergunta({ jornada, aoFechar }: { jornada: JornadaAAtualizar; aoFechar: () => void }) {
  const [erro, setErro] = useState('')
  const { gravar, gravando: salvando } = useGravacao({
    frase: falha => `Não gravei a jornada: ${motivoDoErro(falha)}.`,
    mostrarErro: setErro,
  })
  const { nome, texto, horasDaEscala } = jornada
  const faltamHoras = jornada.proposta.qtdHrsSem === undefined
  const [horas, setHoras] = useState(() => comVirgula(horasDaEscala))

  async function atualizar() {
    const erroDasHoras = faltamHoras && erroDasHorasPorSemana(horas)
    if (erroDasHoras) return setErro(erroDasHoras)
    const proposta = { ...jornada.proposta, ...(faltamHoras && { qtdHrsSem: lerNumero(horas) }) }
    const atualizou = await gravar(async () => {
      const recusa = await atualizarJornada({ ...jornada, proposta })
      if (!recusa)
        return `Jornada do contrato de ${primeiroNome(nome)} atualizada a partir de hoje: ${rotuloDoValorDoContrato('jornada', proposta)}. Com o eSocial ligado, nasce o rascunho do S-2206.`
      setErro(recusa)
      return null
    })
    if (atualizou) aoFechar()
  }

  return (
    <section
      role="status"
      data-sem-aviso
      className="camada-menu fixed right-4 bottom-20 flex w-[26rem] max-w-[calc(100vw-2rem)] animate-surgir flex-col gap-2 rounded-lg border border-slate-200 bg-white p-4 text-sm shadow-lg print:hidden"
    >
      <h2 className="font-semibold text-slate-900">A escala de {nome || 'a pessoa'} mudou</h2>
      <p className="text-slate-800">{texto}</p>
      {faltamHoras && (
        <CampoForm label="Horas por semana">
          <CampoTexto
            value={horas}
            inputMode="decimal"
            autoComplete="off"
            aoMudar={digitado => setHoras(digitado.replace(/[^\d,.]/g, '').slice(0, 5))}
          />
        </CampoForm>
      )}
      <p className="text-xs leading-4 text-slate-600">
        Atualizar registra a mudança de contrato a partir de hoje (motivo: mudança de jornada). Nada muda se você não
        confirmar.
      </p>
      {erro && <Aviso gravidade="impede">{erro}</Aviso>}
      <div className="flex flex-wrap justify-end gap-2">
        <Botao variante="secundario" onClick={aoFechar}>
          Agora não
        </Botao>
        <Botao disabled={salvando} onClick={atualizar}>
          Atualizar a jornada
        </Botao>
      </div>
    </section>
  )
}

export function AvisoDaJornadaNaTroca() {
  const { ator } = useAuth()
  const leAsFichas = !!ator && leColecaoInteira('funcionarios', ator)
  // Uma equipe inteira pode ser lotada de uma vez: pergunta-se por uma pessoa de cada vez.
  const [fila, setFila] = useState<JornadaAAtualizar[]>([])

  useEffect(() => {
    if (!leAsFichas) return
    async function conferir(evento: Event) {
      try {
        const nova = await jornadaAAtualizar((evento as CustomEvent<LotacaoGravada>).detail)
        if (nova) setFila(atual => [...atual.filter(outra => outra.funcionarioId !== nova.funcionarioId), nova])
      } catch (erro) {
        if (classeDoErro(erro) !== 'permission-denied')
          console.warn('Aviso da jornada na troca de escala: não consegui conferir a ficha —', (erro as Error).message)
      }
    }
    window.addEventListener(EVENTO_LOTACAO_GRAVADA, conferir)
    return () => window.removeEventListener(EVENTO_LOTACAO_GRAVADA, conferir)
  }, [leAsFichas])

  const [primeira] = fila
  const fechar = () => setFila(atual => atual.filter(jornada => jornada !== primeira))
  return primeira && <Pergunta key={primeira.funcionarioId} jornada={primeira} aoFechar={fechar} />
}
