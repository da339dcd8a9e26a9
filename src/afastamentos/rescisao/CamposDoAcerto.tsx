import { useState } from 'react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { comVirgula } from '@/data/texto/numeros'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import type { Acerto, EscolhasDoAcerto } from './apurarAcerto'
import {
  REGRAS_DOS_TIPOS_DE_DESLIGAMENTO,
  ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO,
  TIPOS_DE_DESLIGAMENTO,
  TIPOS_PRINCIPAIS_DE_DESLIGAMENTO,
  type TipoDeDesligamento,
} from './tiposDeDesligamento'

interface Props {
  escolhas: EscolhasDoAcerto
  mudar: (parte: Partial<EscolhasDoAcerto>) => void
  acerto?: Acerto
}

const OS_PRINCIPAIS_PRIMEIRO = [...new Set([...TIPOS_PRINCIPAIS_DE_DESLIGAMENTO, ...TIPOS_DE_DESLIGAMENTO])]
const SEM_MARCAS = { avisoTrabalhado: false, avisoDispensado: false, indenizacaoDispensada: false }

function MarcasDoAviso({ escolhas, mudar }: Props) {
  const { aviso } = REGRAS_DOS_TIPOS_DE_DESLIGAMENTO[escolhas.motivo]
  const marca = (campo: keyof typeof SEM_MARCAS) => ({
    checked: !!escolhas[campo],
    aoMudar: (marcado: boolean) => mudar({ ...SEM_MARCAS, [campo]: marcado }),
  })
  if (escolhas.motivo === 'experiencia-antecipada-empregado')
    return (
      <LinhaDeMarcar {...marca('indenizacaoDispensada')} detalhe="Só se cobra com prejuízo comprovado.">
        A empresa não cobra a indenização do art. 480
      </LinhaDeMarcar>
    )
  if (aviso === 'nenhum') return null
  return (
    <div className="flex flex-wrap gap-x-8">
      <LinhaDeMarcar
        {...marca('avisoTrabalhado')}
        detalhe={aviso === 'empresa' && 'Os 30 dias. Os que o tempo de casa acrescenta são indenizados.'}
      >
        O aviso prévio foi trabalhado
      </LinhaDeMarcar>
      {aviso === 'empregado' && (
        <LinhaDeMarcar {...marca('avisoDispensado')}>A empresa dispensou o cumprimento do aviso</LinhaDeMarcar>
      )}
    </div>
  )
}

function PensaoNoFgts({ escolhas: { percAliment = 0, vrAlimCentavos = 0 }, mudar }: Props) {
  const [digitado, setDigitado] = useState(percAliment ? comVirgula(percAliment) : '')
  function digitar(texto: string) {
    const percentual = Number(texto.replace(',', '.'))
    if (!/^(\d{1,3}([,.]\d{0,2})?)?$/.test(texto) || percentual > 100) return
    setDigitado(texto)
    mudar({ percAliment: percentual })
  }
  return (
    <>
      <CampoForm label="Pensão a reter do FGTS (%)" hint="Só se a decisão judicial manda">
        <CampoTexto inputMode="decimal" className="text-right tabular-nums" value={digitado} aoMudar={digitar} />
      </CampoForm>
      <CampoForm label="Pensão a reter do FGTS (valor)" hint="Só se a decisão judicial manda">
        <CampoDinheiro valueCents={vrAlimCentavos} aoMudar={valor => mudar({ vrAlimCentavos: valor })} />
      </CampoForm>
    </>
  )
}

export function CamposDoAcerto({ escolhas, mudar, acerto }: Props) {
  const { motivo, desligamento, vale, saldoFgtsCentavos = 0, pagamentoEm = '' } = escolhas
  const pagaPensao = !!acerto?.func.pensaoAlimenticiaCentavos
  const estimado = acerto && `Em branco, estima-se ${formatarCentavos(acerto.fgtsEstimadoCentavos)}`
  return (
    <div className="flex flex-col gap-1">
      <GradeDoFormulario minimo="17rem">
        <CampoForm label="Motivo da saída">
          <Selecao
            value={motivo}
            aoEscolher={motivo => mudar({ ...SEM_MARCAS, motivo: motivo as TipoDeDesligamento })}
            opcoes={OS_PRINCIPAIS_PRIMEIRO.map(tipo => ({ id: tipo, nome: ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO[tipo] }))}
          />
        </CampoForm>
        <CampoForm label="Último dia trabalhado" required>
          <CampoData value={desligamento} aoMudar={dia => mudar({ desligamento: dia })} />
        </CampoForm>
        <CampoForm label="Dia do pagamento" hint="Em branco, vale o prazo legal">
          <CampoData value={pagamentoEm} aoMudar={dia => mudar({ pagamentoEm: dia })} />
        </CampoForm>
        {REGRAS_DOS_TIPOS_DE_DESLIGAMENTO[motivo].multaPct > 0 && (
          <CampoForm label="Saldo do FGTS para fins rescisórios" hint={estimado}>
            <CampoDinheiro valueCents={saldoFgtsCentavos} aoMudar={saldo => mudar({ saldoFgtsCentavos: saldo })} />
          </CampoForm>
        )}
        {acerto && !acerto.fechado && (
          <CampoForm
            label="Vale pago no mês da saída"
            required={acerto.temVale}
            hint={acerto.temVale && '0, se não foi pago'}
          >
            <CampoTexto
              inputMode="decimal"
              className="text-right tabular-nums"
              value={vale ?? acerto.valeFechado}
              aoMudar={vale => mudar({ vale })}
            />
          </CampoForm>
        )}
        {pagaPensao && <PensaoNoFgts escolhas={escolhas} mudar={mudar} />}
      </GradeDoFormulario>
      <MarcasDoAviso escolhas={escolhas} mudar={mudar} />
    </div>
  )
}
